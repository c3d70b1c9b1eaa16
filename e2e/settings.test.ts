import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";

test("an admin invites a person and renames the organization", async () => {
  const { page, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  await page.getByRole("button", { name: /^Tidewater Studio/ }).click();
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await expect(page.getByRole("heading", { name: "Account", exact: true })).toBeVisible();

  const settings = page.getByRole("navigation", { name: "Settings navigation" });
  await settings.getByRole("link", { name: "Members" }).click();
  await page.getByRole("button", { name: "Invite people" }).click();
  const dialog = page.getByRole("dialog", { name: "Invite to Tidewater Studio" });
  await dialog.getByLabel("Email address").fill("noor@example.com");
  await dialog.getByRole("button", { name: "Send invitation" }).click();
  await expect(dialog).toBeHidden();
  await expect(page.getByRole("button", { name: "Cancel invitation for noor@example.com" })).toBeVisible();
  const mail = cloud.cloud.state.mails.at(-1);
  expect(mail).toMatchObject({ to: "noor@example.com", link: expect.stringContaining("/invite?code=") });

  await settings.getByRole("link", { name: "Organization" }).click();
  const name = page.getByRole("textbox", { name: "Name" });
  await name.fill("Tidewater Pictures");
  await name.press("Enter");
  await expect(page.getByText("internet access for Tidewater Pictures.")).toBeVisible();
  expect(cloud.cloud.state.organizations[0]).toMatchObject({ name: "Tidewater Pictures", slug: "tidewater" });
});
