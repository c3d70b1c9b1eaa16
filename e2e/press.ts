import type { Locator } from "@playwright/test";

/** Presses a key on something once it can be reached, as a person does who sees it. `press()` alone only waits until it exists. */
export async function press(target: Locator, key: string): Promise<void> {
  await target.click({ trial: true });
  await target.press(key);
}
