/*
 * Checks by measurement that a motion piece sounds only while it plays. listenIn replaces the
 * page's AudioNode connect so that what goes to the speakers also feeds a meter, and loudness
 * reads the peak of those meters. The meters live on the page's global object, so listenIn has to
 * run before the piece connects its sound, and a reload would lose them.
 */
import { expect, type Page } from "@playwright/test";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";

test("a motion piece is heard while it plays, and no longer", async () => {
  const { page } = await openChat();
  await listenIn(page);
  await say(page, "Make a motion teaser");
  const piece = page.getByRole("group", { name: "Launch teaser" });
  const playback = piece.getByRole("toolbar", { name: "Playback" });
  const play = playback.getByRole("button", { name: "Play" });
  await expect(play).toBeEnabled();
  expect(await loudness(page)).toBe(0);

  await play.click();
  await expect.poll(() => loudness(page)).toBeGreaterThan(0.01);
  await playback.getByRole("button", { name: "Pause" }).click();
  // Polled, because the meter still holds the last samples from before the pause.
  await expect.poll(() => loudness(page)).toBe(0);
});

/** Puts a meter beside whatever is connected to the speakers. */
async function listenIn(page: Page): Promise<void> {
  await page.evaluate(() => {
    const connect = Reflect.get(AudioNode.prototype, "connect") as (
      this: AudioNode,
      to: AudioNode,
      ...ends: number[]
    ) => AudioNode;
    const meters: AnalyserNode[] = [];
    Object.assign(globalThis, { meters });
    Object.assign(AudioNode.prototype, {
      connect(this: AudioNode, to: AudioNode, ...ends: number[]) {
        // Only live output is metered. An OfflineAudioContext is no AudioContext, so rendering to
        // a buffer passes through untouched.
        if (this.context instanceof AudioContext && to === this.context.destination) {
          const meter = new AnalyserNode(this.context, { fftSize: 8192 });
          meters.push(meter);
          // The meter is a side branch that leads nowhere, so it doesn't change what is heard.
          connect.call(this, meter);
        }
        return connect.call(this, to, ...ends);
      },
    });
  });
}

/** The loudest sample of the last moment. */
function loudness(page: Page): Promise<number> {
  return page.evaluate(() => {
    const { meters } = globalThis as unknown as { readonly meters: readonly AnalyserNode[] };
    const peaks = meters.map((meter) => {
      const samples = new Float32Array(meter.fftSize);
      meter.getFloatTimeDomainData(samples);
      // Samples swing to both sides of zero, so the size counts: -0.3 and 0.2 give 0.3.
      return samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    });
    // The 0 stands for a page without meters, where Math.max alone would give -Infinity.
    return Math.max(0, ...peaks);
  });
}
