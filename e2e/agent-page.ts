import { expect, type FrameLocator, type Locator, type Page } from "@playwright/test";

/** What the agent made, two frames deep. */
export function agentPage(page: Page, title: string): FrameLocator {
  return page.frameLocator(`iframe[title^="${title}"]`).last().frameLocator("iframe");
}

/** The page is whole. It grows in frames that go, and a look into one that goes fails at once. */
export async function isReady(control: Locator): Promise<void> {
  await expect(() => expect(control).toBeEnabled()).toPass();
}
