import type { Step } from "~/pages/base/yield-every.ts";

/** The rate of everything that a piece sounds like: its files, its render, and its meter. */
export const motionSampleRate = 48_000;

/** Left and right, equally long. */
export type Stereo = readonly [left: Float32Array<ArrayBuffer>, right: Float32Array<ArrayBuffer>];

/** A sound file of a piece, ready to be mixed. */
export interface DecodedTrack {
  readonly channels: Stereo;
  readonly sampleRate: number;
}

/** The part of a file that plays. */
export interface TrackSlice {
  readonly samples: Stereo;
  /** When it begins in the piece, in seconds. */
  readonly from: number;
}

/** A finished mix. */
export interface RenderedSound {
  readonly channels: Stereo;
  readonly sampleRate: number;
  /** The music alone, exactly as it is in the mix. */
  readonly music?: Stereo;
}

/** How much work on samples is done before others may have a turn. */
const chunkLength = 8192;

/**
 * Runs `work` over all samples, chunk by chunk, with a step in between. The loop inside belongs in a function of its
 * own that keeps its running values to itself: it is many times as fast there.
 */
export async function inChunks(
  length: number,
  step: Step,
  work: (from: number, to: number) => void,
): Promise<void> {
  for (let from = 0; from < length; from += chunkLength) {
    await step();
    work(from, Math.min(length, from + chunkLength));
  }
}

/** The factor that a change in decibels stands for. */
export function decibels(change: number): number {
  return 10 ** (change / 20);
}
