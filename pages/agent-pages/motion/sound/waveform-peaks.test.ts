/*
 * Checks waveformPeaks on arrays small enough to work out by hand.
 */
import { expect, test } from "vitest";
import { waveformPeaks } from "./waveform-peaks.ts";

test("peaks hold the loudest of every side, next to the loudest of all", () => {
  const left = new Float32Array(25);
  const right = new Float32Array(25);
  left[3] = -0.25;
  right[12] = 0.5;
  left[24] = 0.125;
  // Buckets of 10 samples give peaks of 0.25, 0.5 and 0.125, each then divided by 0.5.
  expect([...waveformPeaks([left, right], 100, 10)]).toEqual([0.5, 1, 0.25]);
  // Silence stays 0 instead of being divided by its own peak.
  expect([...waveformPeaks([new Float32Array(5)], 100, 20)]).toEqual([0]);
  expect([...waveformPeaks([], 100, 20)]).toEqual([]);
});
