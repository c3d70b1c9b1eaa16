import { expect, type Locator, type Page } from "@playwright/test";

export async function openComputers(page: Page): Promise<void> {
  const organization = page.getByRole("button", { name: /^Tidewater Studio/ });
  const menu = page.getByRole("button", { name: "Account menu" });
  await expect(organization.or(menu).first()).toBeVisible();
  if (await organization.isVisible()) await organization.click();
  await menu.click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("link", { name: "Computers", exact: true }).click();
}

/** Goes through the set-up as somebody who turns on whatever is asked for. */
export async function setUpMac(page: Page): Promise<Locator> {
  await openComputers(page);
  await page.getByRole("button", { name: "Enroll this computer" }).click();
  const dialog = page.getByRole("dialog");
  await dialog.getByRole("button", { name: "Open System Settings…" }).click();
  // Each step hands the keys on to the next.
  const install = dialog.getByRole("button", { name: "Install" });
  await expect(install).toBeFocused();
  await expect(install).toHaveAccessibleDescription(/tools/);
  await page.keyboard.press("Enter");
  await expect(dialog.getByRole("checkbox", { name: "Claude Code" })).toBeChecked();
  await dialog.getByRole("button", { name: "Continue" }).click();
  await dialog.getByRole("button", { name: "Enroll this Mac" }).click();
  await expect(dialog).toContainText("Studio MacBook Pro is ready.");
  await dialog.getByRole("button", { name: "Done" }).click();
  const card = page.getByRole("region", { name: "This Mac" });
  // Its button is gone, and the keys go on from the card.
  await expect.poll(() => card.evaluate((element) => element.contains(document.activeElement))).toBe(true);
  return card;
}
