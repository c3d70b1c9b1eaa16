import { expect, type Page } from "@playwright/test";

/** Goes from the choice of an organization into the sample one, whose home is the chat with its agent. */
export async function openStudio(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^Tidewater Studio/ }).click();
  await expect(page.getByRole("complementary", { name: "Zumo navigation" })).toBeVisible();
}
