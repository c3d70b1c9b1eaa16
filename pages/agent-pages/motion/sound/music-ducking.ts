import { clamp } from "~/pages/base/clamp.ts";
import type { SoundCue } from "./cues.ts";
import { decibels } from "./samples.ts";

/** Seconds between two points of a curve. */
export const curveStep = 0.01;

export function curveLength(duration: number): number {
  return Math.max(2, Math.ceil(duration / curveStep) + 1);
}

/** What cues and a voice, which speaks at the marked points, leave for the music under them. */
export function roomForMusic(cues: readonly SoundCue[], speaking: Uint8Array): Float32Array {
  const dipAt = transientDip(cues);
  return voiceDuck(speaking).map((level, point) => level * dipAt(point * curveStep));
}

interface Fades {
  readonly from: number;
  readonly to: number;
  /** Seconds. */
  readonly rise: number;
  readonly fall: number;
}

/** A gain that fades in and out, and follows the curve through the whole sound in between. */
export function curveGain(
  context: OfflineAudioContext,
  duration: number,
  curve: Float32Array,
  { from, to, rise, fall }: Fades,
): GainNode {
  const gain = new GainNode(context);
  const faded = Float32Array.from(curve, (level, point) => {
    const time = point * curveStep;
    return level * clamp(Math.min((time - from) / rise, (to - time) / fall), 0, 1);
  });
  gain.gain.setValueCurveAtTime(faded, 0, duration);
  return gain;
}

/** Makes room for hits and whooshes: half the level at each, back again a quarter of a second later. */
export function transientDip(cues: readonly SoundCue[]): (time: number) => number {
  const moments = cues.filter(({ kind }) => kind === "hit" || kind === "whoosh").map(({ at }) => at);
  return (time) => moments.reduce((level, at) => Math.min(level, dipSince(time - at)), 1);
}

function dipSince(sinceCue: number): number {
  if (sinceCue >= -0.02 && sinceCue < 0) return 0.5 - 25 * sinceCue;
  if (sinceCue >= 0 && sinceCue < 0.27) return 0.5 + (0.5 * sinceCue) / 0.27;
  return 1;
}

/** In points of a curve: how early music goes down for a voice, how long it waits after it, and how slowly it returns. */
const duck = { attack: 12, hold: 19, release: 40, decibels: -5 } as const;

/** What to play music at under a voice that speaks at the active points. */
export function voiceDuck(active: Uint8Array): Float32Array {
  let amount = 0;
  return Float32Array.from(active, (_, point) => {
    const around = active.subarray(Math.max(0, point - duck.hold), point + duck.attack + 1);
    amount = around.includes(1)
      ? Math.min(1, amount + 1 / duck.attack)
      : Math.max(0, amount - 1 / duck.release);
    return decibels(duck.decibels * amount);
  });
}
