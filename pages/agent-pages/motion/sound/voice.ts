import type { Step } from "~/pages/base/yield-every.ts";
import { measureLoudness, silenceLoudness } from "./loudness.ts";
import { curveLength, curveStep } from "./music-ducking.ts";
import { decibels, inChunks, motionSampleRate, type Stereo, type TrackSlice } from "./samples.ts";

const voiceLoudnessTarget = -16;
const mostMakeup = 16;

/** How much of what is above the voice's own loudness goes. */
const compression = 2 / 3;
const holdFactor = Math.exp(-1 / (0.0015 * motionSampleRate));
const releaseFactor = 1 - Math.exp(-1 / (0.12 * motionSampleRate));
const fadeLength = 0.01 * motionSampleRate;

const frameLength = curveStep * motionSampleRate;
const speakingLevel = decibels(-40);

interface PreparedVoice extends TrackSlice {
  /** The factor to play them at. */
  readonly makeup: number;
}

/** Evens a voice and finds how loud to play it; nothing when it can't be heard, or nobody waits for it any more. */
export async function prepareVoice(
  slice: TrackSlice,
  cancelled: () => boolean,
  step: Step,
): Promise<PreparedVoice | undefined> {
  const loudness = await measureLoudness(slice.samples, step, true);
  if (cancelled() || loudness <= silenceLoudness) return undefined;
  const samples = [slice.samples[0].slice(), slice.samples[1].slice()] as const;
  await compress(samples, decibels(loudness), step);
  const compressed = await measureLoudness(samples, step, true);
  return { ...slice, samples, makeup: Math.min(mostMakeup, decibels(voiceLoudnessTarget - compressed)) };
}

/** Turns down what is louder than the threshold, a little before it comes, and fades both ends. */
async function compress(voice: Stereo, threshold: number, step: Step): Promise<void> {
  const { length } = voice[0];
  const reductions = new Float32Array(length);
  let held = 0;
  // Backwards, so that each peak is known before it comes.
  await inChunks(length, step, (from, to) => {
    held = findReductions(voice, threshold, reductions, held, length - from, length - to);
  });
  let reduction = 0;
  await inChunks(length, step, (from, to) => {
    reduction = reduce(voice, reductions, reduction, from, to);
  });
}

/** In dB, for the samples before `end` down to `start`. */
function findReductions(
  [left, right]: Stereo,
  threshold: number,
  reductions: Float32Array,
  last: number,
  end: number,
  start: number,
): number {
  let held = last;
  for (let index = end - 1; index >= start; index--) {
    const peak = Math.max(Math.abs(left[index]!), Math.abs(right[index]!));
    const wanted = peak > threshold ? compression * 20 * Math.log10(peak / threshold) : 0;
    held = Math.max(wanted, held * holdFactor);
    reductions[index] = held;
  }
  return held;
}

function reduce(
  [left, right]: Stereo,
  reductions: Float32Array,
  last: number,
  from: number,
  to: number,
): number {
  let reduction = last;
  for (let index = from; index < to; index++) {
    const wanted = reductions[index]!;
    reduction = wanted > reduction ? wanted : reduction + (wanted - reduction) * releaseFactor;
    const fade = Math.min(1, index / fadeLength, (left.length - 1 - index) / fadeLength);
    const gain = decibels(-reduction) * fade;
    left[index] = left[index]! * gain;
    right[index] = right[index]! * gain;
  }
  return reduction;
}

/** Marks each point of a curve at which the voice speaks. */
export function speakingPoints(
  { samples: [left, right], makeup, from }: PreparedVoice,
  duration: number,
): Uint8Array {
  const active = new Uint8Array(curveLength(duration));
  const first = Math.round(from / curveStep);
  const least = speakingLevel / makeup;
  const frames = Math.min(Math.floor(left.length / frameLength), active.length - first);
  for (let frame = 0; frame < frames; frame++) {
    let energy = 0;
    for (let index = frame * frameLength; index < (frame + 1) * frameLength; index++)
      energy += left[index]! ** 2 + right[index]! ** 2;
    if (Math.sqrt(energy / (2 * frameLength)) > least) active[first + frame] = 1;
  }
  return active;
}
