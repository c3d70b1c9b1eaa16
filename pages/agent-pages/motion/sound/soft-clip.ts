import { decibels } from "./samples.ts";

const steps = 4096;
/** Below this, the sound passes as it is. */
const threshold = decibels(-1.5);
const room = 0.98 - threshold;

/**
 * A table for a waveshaper that bends what is too loud smoothly towards full level. It covers twice the range that a
 * shaper takes: halve the sound before it, and double it after.
 */
export const softClipCurve = Float32Array.from({ length: 2 * steps + 1 }, (_, index) => {
  const sample = (2 * (index - steps)) / steps;
  const level = Math.abs(sample);
  if (level <= threshold) return sample / 2;
  return (Math.sign(sample) * (threshold + room * Math.tanh((level - threshold) / room))) / 2;
});
