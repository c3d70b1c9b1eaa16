import type { Locator } from "@playwright/test";

/** Leads to the end of a text. */
export const endOfText = process.platform === "darwin" ? "Meta+ArrowDown" : "Control+End";

/** Presses a key on something once it can be reached, as a person does who sees it. `press()` alone only waits until it exists. */
export async function press(target: Locator, key: string): Promise<void> {
  await target.click({ trial: true });
  await target.press(key);
}
