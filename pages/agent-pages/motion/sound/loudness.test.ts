/*
 * Measures tones whose loudness can be worked out by hand, with and without `short`, and allows
 * 0.15 dB of error.
 */
import { expect, test } from "vitest";
import { measureLoudness } from "./loudness.ts";
import { tone } from "./testing/listen.ts";

function joined(...parts: readonly Float32Array[]): Float32Array {
  return Float32Array.from(parts.flatMap((part) => [...part]));
}

const silence = tone(2, 0);
const long = tone(2);
const brief = tone(0.3);

// One side alone has half the power, hence -3.01. In the case with the quieter half, the gate
// drops the blocks at -23; 17 full blocks and three that hold 75, 50 and 25% of the tone average
// 0.925, or 0.34 dB less. In the last case the louder 0.05 s doesn't fill a segment of 0.1 s, so
// it isn't measured.
test.each([
  ["a full tone on both sides", [long, long], false, 0],
  ["a full tone on one side", [long, silence], false, -3.01],
  // The standard's own reference: -23 dBFS on both sides.
  ["a tone of -23 dB", [tone(2, 10 ** (-23 / 20)), tone(2, 10 ** (-23 / 20))], false, -23],
  ["a low tone, which ears hear less", [tone(2, 1, 50), silence], false, -7.7],
  ["a high tone, which ears hear more", [tone(2, 1, 8000), silence], false, 0.3],
  ["silence", [silence, silence], false, -70],
  ["silence in short", [silence.subarray(0, 100), silence.subarray(0, 100)], true, -70],
  ["nothing", [], true, -70],
  ["less than a block", [brief, brief], false, -70],
  ["less than a block in short", [brief, brief], true, 0],
  ["a loud half and one 20 dB below", [joined(long, tone(2, 0.1)), joined(silence, silence)], false, -3.35],
  ["a block and a remainder that is louder", [joined(tone(0.4, 0.1), tone(0.05)), tone(0.45, 0)], false, -23],
] as const)("%s", async (_name, channels, short, loudness) => {
  const measured = await measureLoudness(channels, undefined, short);
  expect(Math.abs(measured - loudness)).toBeLessThan(0.15);
});
