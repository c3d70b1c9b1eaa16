/*
 * Writes a message with two mentions using the keyboard alone, reloads the window before sending,
 * and checks that the draft, its mentions and the focus come back. Only then is it sent, and the
 * mentions have to appear in the message log as they did in the field.
 */
import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";

test("a message with mentions is written by keyboard, outlasts a reload and is sent", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { page } = zumo;
  await page.getByText("Tidewater Studio").click();
  const field = page.getByRole("textbox", { name: "Instruction for Zumo" });
  const messages = page.getByRole("log", { name: "Messages" });
  // Until the chat is there, its place is held by a composer that can't send.
  await expect(messages).toBeVisible();
  await expect(field).toBeFocused();
  const chosen = page.getByRole("option", { selected: true });

  await page.keyboard.type("Look at @sage");
  await expect(chosen).toContainText("Sage cup.glb");
  // Enter takes the selected option while the list is open; with the list closed, as further
  // below, it sends.
  await page.keyboard.press("Enter");
  await page.keyboard.type("with /story");
  await expect(chosen).toContainText("storyboard");
  await page.keyboard.press("Tab");
  // A plain Enter here would send the message before the reload could be tried.
  await page.keyboard.press("Shift+Enter");
  await page.keyboard.type("and say hello");
  const mentions = field.locator(".work-mention");
  await expect(mentions).toHaveText(["Sage cup.glb", "/storyboard"]);

  await zumo.reload();
  await expect(messages).toBeVisible();
  await expect(mentions).toHaveText(["Sage cup.glb", "/storyboard"]);
  await expect(field).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(field).toHaveText("");
  await expect(messages).toContainText("and say hello");
  await expect(messages.locator(".work-mention")).toHaveText(["Sage cup.glb", "/storyboard"]);
});
