import type { Step } from "~/pages/base/yield-every.ts";
import { inChunks, motionSampleRate } from "./samples.ts";

/** Means that there is nothing to measure. */
export const silenceLoudness = -70;

const segmentLength = motionSampleRate / 10;
const segmentsInBlock = 4;

/** A second-order filter: what it takes of the last three inputs and, after the newest, of the last two outputs. */
interface Biquad {
  readonly b: readonly [number, number, number];
  readonly a: readonly [number, number];
}

/** ITU-R BS.1770 at 48 kHz: the head's effect on high tones, then the ear's deafness to low ones. */
const weighting: readonly Biquad[] = [
  {
    b: [1.535_124_859_586_97, -2.691_696_189_406_38, 1.198_392_810_852_85],
    a: [-1.690_659_293_182_41, 0.732_480_774_215_85],
  },
  { b: [1, -2, 1], a: [-1.990_047_454_833_98, 0.990_072_250_366_21] },
];

/**
 * The integrated loudness (ITU-R BS.1770) of channels at 48 kHz, in LUFS and never below -70. A signal shorter than
 * 0.4 s has none, unless `short` asks for the loudness of its whole length.
 */
export async function measureLoudness(
  channels: readonly Float32Array[],
  step: Step = () => {},
  short = false,
): Promise<number> {
  const weighted: Float32Array[] = [];
  for (const channel of channels) {
    let samples = channel;
    for (const filter of weighting) samples = await filtered(samples, filter, step);
    weighted.push(samples);
  }
  const length = weighted[0]?.length ?? 0;
  const segments: number[] = [];
  for (let from = 0; from + segmentLength <= length; from += segmentLength) {
    await step();
    segments.push(energyOf(weighted, from, from + segmentLength));
  }
  if (segments.length < segmentsInBlock)
    return short && length > 0
      ? Math.max(silenceLoudness, loudnessOf(energyOf(weighted, 0, length) / length))
      : silenceLoudness;
  return gatedLoudness(blocksOf(segments));
}

/** The mean squares of all runs of 0.4 s, each 0.1 s after the one before. */
function blocksOf(segments: readonly number[]): readonly number[] {
  return segments.slice(segmentsInBlock - 1).map((_, index) => {
    const block = segments.slice(index, index + segmentsInBlock);
    return block.reduce((sum, energy) => sum + energy, 0) / (segmentsInBlock * segmentLength);
  });
}

/** Leaves out silence, and then what is far quieter than the rest. */
function gatedLoudness(blocks: readonly number[]): number {
  const audible = blocks.filter((block) => loudnessOf(block) > silenceLoudness);
  if (audible.length === 0) return silenceLoudness;
  const gate = loudnessOf(mean(audible)) - 10;
  return loudnessOf(mean(audible.filter((block) => loudnessOf(block) > gate)));
}

async function filtered(input: Float32Array, filter: Biquad, step: Step): Promise<Float32Array> {
  const output = new Float32Array(input.length);
  // The recursion keeps its own doubles: single precision would drift in the low frequencies.
  let memory: FilterMemory = [0, 0, 0, 0];
  await inChunks(input.length, step, (from, to) => {
    memory = filterSamples(input, output, filter, memory, from, to);
  });
  return output;
}

/** The last two inputs and the last two outputs. */
type FilterMemory = readonly [x1: number, x2: number, y1: number, y2: number];

function filterSamples(
  input: Float32Array,
  output: Float32Array,
  { b: [b0, b1, b2], a: [a1, a2] }: Biquad,
  memory: FilterMemory,
  from: number,
  to: number,
): FilterMemory {
  let [x1, x2, y1, y2] = memory;
  for (let index = from; index < to; index++) {
    const x = input[index]!;
    const y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
    x2 = x1;
    x1 = x;
    y2 = y1;
    y1 = y;
    output[index] = y;
  }
  return [x1, x2, y1, y2];
}

function energyOf(channels: readonly Float32Array[], from: number, to: number): number {
  let energy = 0;
  for (const channel of channels)
    for (let index = from; index < to; index++) energy += channel[index]! * channel[index]!;
  return energy;
}

function loudnessOf(meanSquare: number): number {
  return -0.691 + 10 * Math.log10(meanSquare || 1e-12);
}

function mean(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length;
}
