import { expect, type Locator } from "@playwright/test";

/** Whether a player was heard: a short sound may have ended before a busy machine looks. */
export async function hasPlayed(player: Locator): Promise<void> {
  const heard = () => player.locator("video").evaluate(({ played }: HTMLVideoElement) => played.length);
  await expect.poll(heard).toBeGreaterThan(0);
}
