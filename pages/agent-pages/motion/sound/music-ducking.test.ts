/*
 * Checks the two curves that lower music, the short dip at a cue and the long one under a voice,
 * against levels worked out by hand.
 */
import { expect, test } from "vitest";
import { transientDip, voiceDuck } from "./music-ducking.ts";

const cue = (kind: "hit" | "whoosh" | "pop", at: number) =>
  ({ id: `${at}`, kind, at, dur: 0.4, gain: 1, pitch: 0, name: "" }) as const;

test.each([
  [4.98, 1],
  [4.99, 0.75],
  [5, 0.5],
  [5.135, 0.75],
  [5.27, 1],
  // Of two that are close, the lower level counts.
  [8.05, 0.5],
  [8.09, 0.5 + (0.5 * 0.04) / 0.27],
  [12, 1],
])("at %s s the music plays at %s", (time, level) => {
  const dipAt = transientDip([cue("hit", 5), cue("hit", 8), cue("whoosh", 8.05), cue("pop", 12)]);
  expect(dipAt(time)).toBeCloseTo(level, 9);
});

test("music goes down before a voice, waits for its pauses, and returns slowly", () => {
  const active = new Uint8Array(400);
  active.fill(1, 100, 150);
  active.fill(1, 165, 200);
  const levels = [...voiceDuck(active)].map((level) => -20 * Math.log10(level));
  // Point 88 is the first to see the voice 12 points ahead, so it has a twelfth of 5 dB, 0.42.
  // Point 218 still holds for 199; 219 has lost a fortieth.
  const at = (point: number) => Number(levels[point]!.toFixed(2));
  expect([87, 88, 99, 100, 157, 218, 219, 238, 258].map(at)).toEqual([0, 0.42, 5, 5, 5, 5, 4.88, 2.5, 0]);
});
