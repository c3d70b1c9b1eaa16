import type { Step } from "~/pages/base/yield-every.ts";
import { limitPeaks, peakGains } from "./limiter.ts";
import { measureLoudness, silenceLoudness } from "./loudness.ts";
import { decibels, type RenderedSound } from "./samples.ts";

interface MasterGoal {
  /** In LUFS. A sound too short or quiet to measure keeps its level. */
  readonly loudness: number;
  /** How far the sound may be raised to get there. It may be lowered as far as it takes. */
  readonly mostGain: number;
}

/** Brings a sound to its loudness, in place, with its music alone exactly alike; nothing once it is cancelled. */
export async function masterSound(
  sound: RenderedSound,
  goal: MasterGoal,
  cancelled: () => boolean,
  step: Step,
): Promise<RenderedSound | undefined> {
  const { channels, music = [] } = sound;
  const loudness = await measureLoudness(channels, step);
  if (cancelled()) return undefined;
  const gain = loudness > silenceLoudness ? Math.min(goal.mostGain, decibels(goal.loudness - loudness)) : 1;
  const gains = await peakGains(channels, gain, step);
  if (cancelled()) return undefined;
  await limitPeaks([...channels, ...music], gains, gain, step);
  return sound;
}
