/*
 * Makes tones and measures stretches of samples for tests, turning seconds into sample places with
 * motionSampleRate.
 */
import { motionSampleRate } from "../samples.ts";

/** A plain tone. */
export function tone(seconds: number, peak = 1, frequency = 1000): Float32Array<ArrayBuffer> {
  const turn = (2 * Math.PI * frequency) / motionSampleRate;
  const length = Math.round(seconds * motionSampleRate);
  return Float32Array.from({ length }, (_, index) => peak * Math.sin(turn * index));
}

/** The samples from one second to another. */
export function between(samples: Float32Array, from: number, to: number): Float32Array {
  // A view on the same memory, not a copy. The default end of Infinity in peakOf is cut to the
  // array's length.
  return samples.subarray(Math.round(from * motionSampleRate), Math.round(to * motionSampleRate));
}

/** The loudest sample from one second to another. */
export function peakOf(samples: Float32Array, from = 0, to = Infinity): number {
  return between(samples, from, to).reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
}

/**
 * Compares exactly, without tolerance, so a single NaN makes even an array differ from itself.
 */
export function isSame(one: Float32Array, other: Float32Array): boolean {
  return one.length === other.length && one.every((sample, index) => sample === other[index]);
}
