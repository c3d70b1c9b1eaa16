import type { Step } from "~/pages/base/yield-every.ts";
import { decibels, inChunks, motionSampleRate, type Stereo } from "./samples.ts";

const ceiling = decibels(-2);
/** How early the level goes down for a peak. */
const lookAhead = 0.005 * motionSampleRate;
const releaseFactor = 1 - Math.exp(-1 / (0.08 * motionSampleRate));

/** For each sample, the factor that keeps it below the ceiling once the whole is `gain` times as loud. */
export async function peakGains([left, right]: Stereo, gain: number, step: Step): Promise<Float32Array> {
  const gains = new Float32Array(left.length);
  await inChunks(left.length, step, (from, to) => findPeakGains(left, right, gain, gains, from, to));
  return gains;
}

function findPeakGains(
  left: Float32Array,
  right: Float32Array,
  gain: number,
  gains: Float32Array,
  from: number,
  to: number,
): void {
  for (let index = from; index < to; index++) {
    const peak = Math.max(Math.abs(left[index]!), Math.abs(right[index]!)) * gain;
    gains[index] = peak > ceiling ? ceiling / peak : 1;
  }
}

/** Multiplies the channels by `gain`, and turns them down in time for every peak, all alike. */
export async function limitPeaks(
  channels: readonly Float32Array[],
  gains: Float32Array,
  gain: number,
  step: Step,
): Promise<void> {
  const levels = new Float32Array(gains.length);
  const queue = new Int32Array(lookAhead + 2);
  let state: LimiterState = { head: 0, size: 0, next: 0, level: 1 };
  await inChunks(gains.length, step, (from, to) => {
    state = findLevels(gains, levels, queue, state, from, to);
    for (const channel of channels) applyLevels(channel, levels, gain, from, to);
  });
}

interface LimiterState {
  /** Where in the ring the queue begins. */
  readonly head: number;
  readonly size: number;
  /** The first sample that hasn't joined the queue yet. */
  readonly next: number;
  readonly level: number;
}

/**
 * Follows the least gain within reach: down at once, up slowly. The queue holds the candidates for it, smallest first;
 * whoever comes later and is no larger replaces those before.
 */
function findLevels(
  gains: Float32Array,
  levels: Float32Array,
  queue: Int32Array,
  state: LimiterState,
  from: number,
  to: number,
): LimiterState {
  let { head, size, next, level } = state;
  for (let index = from; index < to; index++) {
    for (; next <= index + lookAhead && next < gains.length; next++) {
      while (size > 0 && gains[queue[(head + size - 1) % queue.length]!]! >= gains[next]!) size--;
      queue[(head + size) % queue.length] = next;
      size++;
    }
    if (queue[head]! < index) {
      head = (head + 1) % queue.length;
      size--;
    }
    const least = gains[queue[head]!]!;
    level = least < level ? least : level + (least - level) * releaseFactor;
    levels[index] = level;
  }
  return { head, size, next, level };
}

function applyLevels(
  samples: Float32Array,
  levels: Float32Array,
  gain: number,
  from: number,
  to: number,
): void {
  for (let index = from; index < to; index++) samples[index] = samples[index]! * gain * levels[index]!;
}
