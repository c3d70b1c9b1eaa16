import { motionSampleRate } from "./samples.ts";
import { hashText, seededRandom } from "./seeded-random.ts";

/** White noise that is the same for the same seed. */
export function noiseSource(context: BaseAudioContext, seed: string, seconds: number): AudioBufferSourceNode {
  const length = Math.max(1, Math.ceil(seconds * motionSampleRate));
  const random = seededRandom(hashText(seed));
  const samples = new Float32Array(length);
  for (let index = 0; index < length; index++) samples[index] = 2 * random() - 1;
  const buffer = new AudioBuffer({ length, sampleRate: motionSampleRate });
  buffer.copyToChannel(samples, 0);
  return new AudioBufferSourceNode(context, { buffer });
}

/** A filter as soft as the instruments want it, unless told otherwise. */
export function filter(
  context: BaseAudioContext,
  type: "lowpass" | "highpass" | "bandpass",
  frequency: number,
  Q = 0.7,
): BiquadFilterNode {
  return new BiquadFilterNode(context, { type, frequency, Q });
}

/** Starts a source at once when its time has passed. What would outlast the render ends with it. */
export function run(source: AudioScheduledSourceNode, start: number, end: number): void {
  source.start(Math.max(0, start));
  source.stop(Math.max(start + 0.01, end));
}

/**
 * Mixes sounds two at a time. The platform adds up what enters a node in any order, and more than two summands round
 * differently in each: the same piece would not quite give the same samples.
 */
export function mix(sounds: readonly AudioNode[], into: AudioNode): void {
  const [first, second] = sounds;
  if (sounds.length <= 2) {
    first?.connect(into);
    second?.connect(into);
    return;
  }
  const half = Math.ceil(sounds.length / 2);
  for (const part of [sounds.slice(0, half), sounds.slice(half)]) {
    const sum = new GainNode(into.context);
    mix(part, sum);
    sum.connect(into);
  }
}

/** Moves a value evenly to the ear, from what it is at the first moment through all that follow. */
export function glide(
  parameter: AudioParam,
  [[start, first], ...more]: readonly [Moment, ...Moment[]],
): void {
  parameter.setValueAtTime(first, start);
  for (const [time, value] of more) parameter.exponentialRampToValueAtTime(value, time);
}

type Moment = readonly [time: number, value: number];

export function semitoneRatio(semitones: number): number {
  return 2 ** (semitones / 12);
}
