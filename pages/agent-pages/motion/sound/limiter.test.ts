/*
 * Tests the limiter's two passes in their order: first the gain each sample needs, then the
 * smoothed level applied to the channels in place. One test follows a single peak by hand, the
 * other compares noise with a slow but plain calculation.
 */
import { expect, test } from "vitest";
import { limitPeaks, peakGains } from "./limiter.ts";
import { seededRandom } from "./seeded-random.ts";

const rate = 48_000;
const ceiling = 10 ** (-2 / 20);
const step = () => {};

test("the level is down before a peak, and comes back after it", async () => {
  const left = new Float32Array(2 * rate).fill(0.1);
  const right = new Float32Array(2 * rate).fill(0.1);
  const alone = new Float32Array(2 * rate).fill(0.01);
  left[rate] = -1;
  const gains = await peakGains([left, right], 1, step);
  await limitPeaks([left, right, alone], gains, 1, step);

  expect(left[rate]).toBeCloseTo(-ceiling, 6);
  // The level drops 5 ms ahead, which is 240 samples: one sample earlier it is still untouched.
  expect(right[rate - 241]).toBeCloseTo(0.1, 6);
  expect(right[rate - 240]).toBeCloseTo(0.1 * ceiling, 6);
  // After 0.08 s, the time constant of the release, 1/e of the reduction is left: a level of about
  // 0.924.
  expect(right[rate + 0.08 * rate]).toBeCloseTo(0.1 * (1 - (1 - ceiling) / Math.E), 4);
  expect(right.at(-1)).toBeCloseTo(0.1, 5);
  // This channel had no part in finding the gains, yet is turned down by the same factors.
  expect(alone.every((sample, index) => Math.abs(sample * 10 - right[index]!) < 1e-6)).toBe(true);
});

test("nothing gets above the ceiling, and the gain is the least within reach", async () => {
  const random = seededRandom(7);
  // The eighth power keeps most samples quiet and leaves rare peaks of up to 2.
  const noise = Float32Array.from({ length: 20_000 }, () => (random() - 0.5) * 4 * random() ** 8);
  const samples = noise.slice();
  const gains = await peakGains([samples, samples], 1.5, step);
  await limitPeaks([samples], gains, 1.5, step);

  let level = 1;
  // Searches all 241 gains within reach anew for each sample, where the limiter keeps a queue.
  const expected = noise.map((sample, index) => {
    const least = Math.min(...gains.subarray(index, index + 241));
    level = least < level ? least : level + (least - level) * (1 - Math.exp(-1 / 3840));
    return sample * 1.5 * level;
  });
  expect(Math.max(...samples.map((sample, index) => Math.abs(sample - expected[index]!)))).toBeLessThan(1e-6);
  expect(Math.max(...samples.map(Math.abs))).toBeLessThanOrEqual(ceiling + 1e-6);
  expect(Math.max(...noise.map(Math.abs))).toBeGreaterThan(1);
});
