import { expect, type FrameLocator, type Locator, type Page } from "@playwright/test";

/** What the agent made, two frames deep. */
export function agentPage(page: Page, title: string): FrameLocator {
  return page.frameLocator(`iframe[title^="${title}"]:visible`).last().frameLocator("iframe");
}

/**
 * The page is whole. It grows in frames that go, and a look into one that goes fails at once; so this is the first
 * look into a page that opens or changes.
 */
export async function isReady(part: Locator): Promise<void> {
  await expect(async () => {
    await expect(part).toBeVisible();
    await expect(part).toBeEnabled();
  }).toPass();
}
