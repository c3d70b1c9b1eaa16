import { expect, type Locator, type Page } from "@playwright/test";
import { launch, type Launched, type LaunchOptions } from "./launch.ts";
import { press } from "./press.ts";

/** The app with a sample person's chat, ready to be written in. */
export async function openChat(
  options: Pick<LaunchOptions, "relayed" | "pace" | "environment"> = {},
): Promise<Omit<Launched, "log"> & { readonly log: Locator }> {
  const zumo = await launch({ ...options, signedInAs: "maya@tidewater.example" });
  await zumo.page.getByText("Tidewater Studio").click();
  // Until the chat is there, its place is held by a composer that can't send.
  await expect(zumo.page.getByRole("log")).toBeVisible();
  await expect(field(zumo.page)).toBeFocused();
  return Object.assign(zumo, { log: zumo.page.getByRole("log") });
}

export async function say(page: Page, text: string): Promise<void> {
  await field(page).focus();
  await page.keyboard.type(text);
  // While a message is on its way, the next one can't be sent.
  await expect(page.getByRole("button", { name: "Sending instruction" })).toHaveCount(0);
  await page.keyboard.press("Enter");
  await expect(field(page)).toHaveText("");
}

export function field(page: Page): Locator {
  return page.getByRole("textbox", { name: "Instruction for Zumo" });
}

/** The line of a task in a chat. When the task ends, the one at the chat's end takes a moment to go. */
export function taskLine(log: Locator, title: string): Locator {
  return log.locator("[data-task]", { hasText: title }).first();
}

/** Leads from a task's unfolded steps in the chat to the task's own page. */
export async function openTaskPage(page: Page, line: Locator): Promise<void> {
  // By keyboard, as the steps may still come in and move what the mouse is about to press.
  await press(line.getByRole("button", { name: "Show the entire log" }), "Enter");
  await press(line.getByRole("link", { name: "Open its page" }), "Enter");
  // Until then the chat's own field and results are there to be taken for the task's.
  await expect(page.getByRole("navigation", { name: "Where you are" })).toBeVisible();
}
