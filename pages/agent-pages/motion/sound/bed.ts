import { multiNoteEnvelope, type Note } from "./envelopes.ts";
import type { SoundBed } from "./sound-design.ts";
import { filter, glide, mix, noiseSource, run, semitoneRatio } from "./sources.ts";

/** Schedules the music that runs under a piece into the bed's gain. */
export function scheduleBed(bed: SoundBed, gain: GainNode): void {
  mix(
    instrumentsOf(bed).map((play) => play(bed, gain.context)),
    gain,
  );
}

type Instrument = (bed: SoundBed, context: BaseAudioContext) => AudioNode;

function instrumentsOf({ style }: SoundBed): readonly Instrument[] {
  switch (style) {
    case "pulse":
      return [playKick, playHat, playBass];
    case "pad":
      return [playPad];
    case "clock":
      return [playClock];
    default:
      return style satisfies never;
  }
}

const letterOffsets: Readonly<Record<string, number>> = { C: -9, D: -7, E: -5, F: -4, G: -2, A: 0, B: 2 };

/** The root of a key such as "F#m", in Hz. */
function parseBedKey(key: string): { readonly root: number; readonly minor: boolean } {
  const shift = key[1] === "#" ? 1 : key[1] === "b" ? -1 : 0;
  return { root: 220 * semitoneRatio((letterOffsets[key[0]!] ?? 0) + shift), minor: key.endsWith("m") };
}

/** How far above the root each chord begins, in semitones. They come round again and again. */
function chordAt(index: number, minor: boolean): number {
  return (minor ? [0, 8, 5, 7] : [0, 9, 5, 7])[index % 4]!;
}

function beatOf({ bpm }: SoundBed): number {
  return 60 / bpm;
}

/** The moments of every `count`-th beat. */
function everyBeats(bed: SoundBed, count: number): readonly number[] {
  const step = count * beatOf(bed);
  const moments: number[] = [];
  for (let time = bed.from; time < bed.to; time = bed.from + moments.length * step) moments.push(time);
  return moments;
}

function runFor({ from, to }: SoundBed, source: AudioScheduledSourceNode): void {
  run(source, from, to + 0.3);
}

function playKick(bed: SoundBed, context: BaseAudioContext): AudioNode {
  const drum = new OscillatorNode(context);
  const length = Math.min(0.28, 0.95 * beatOf(bed));
  const beats = everyBeats(bed, 1);
  for (const beat of beats)
    glide(drum.frequency, [
      [beat, 110],
      [beat + 0.09, 46],
    ]);
  const notes = beats.map((start) => ({ peak: 0.8, start, top: start + 0.003, end: start + length }));
  runFor(bed, drum);
  return drum.connect(multiNoteEnvelope(context, notes));
}

function playHat(bed: SoundBed, context: BaseAudioContext): AudioNode {
  const noise = noiseSource(context, "hat", 1);
  noise.loop = true;
  const notes = everyBeats(bed, 1)
    .map((beat) => beat + beatOf(bed) / 2)
    .filter((start) => start < bed.to)
    .map((start) => ({ peak: 0.16, start, top: start + 0.002, end: start + 0.045 }));
  runFor(bed, noise);
  return noise.connect(filter(context, "highpass", 7200)).connect(multiNoteEnvelope(context, notes));
}

function playBass(bed: SoundBed, context: BaseAudioContext): AudioNode {
  const { root, minor } = parseBedKey(bed.key);
  const tone = new OscillatorNode(context, { type: "sawtooth" });
  const bars = everyBeats(bed, 4);
  for (const [bar, start] of bars.entries())
    tone.frequency.setValueAtTime((root / 2) * semitoneRatio(chordAt(bar, minor)), start);
  const notes = bars.map((start): Note => {
    const end = Math.min(bed.to, start + 4 * beatOf(bed)) - 0.004;
    return { peak: 0.22, start, top: start + 0.04, end };
  });
  runFor(bed, tone);
  return tone.connect(filter(context, "lowpass", 420)).connect(multiNoteEnvelope(context, notes));
}

function playPad(bed: SoundBed, context: BaseAudioContext): AudioNode {
  const { root, minor } = parseBedKey(bed.key);
  const chords = everyBeats(bed, 8);
  const notes = chords.map((start): Note => {
    const end = Math.min(bed.to, start + 8 * beatOf(bed));
    return { peak: 0.2, start, top: start + Math.min(1.2, (end - start) / 2), end: end - 0.004 };
  });
  const intervals = [
    [0, -7],
    [minor ? 3 : 4, 6],
    [7, -4],
    [12, 3],
  ] as const;
  const voices = intervals.map(([interval, detune]) => {
    const voice = new OscillatorNode(context, { type: "sawtooth", detune });
    for (const [index, start] of chords.entries())
      voice.frequency.setValueAtTime(root * semitoneRatio(chordAt(index, minor) + interval), start);
    runFor(bed, voice);
    return voice;
  });
  const warmth = filter(context, "lowpass", 900, 0.6);
  mix(voices, warmth);
  return warmth.connect(multiNoteEnvelope(context, notes, "soft"));
}

function playClock(bed: SoundBed, context: BaseAudioContext): AudioNode {
  const tone = new OscillatorNode(context);
  const beats = everyBeats(bed, 1);
  for (const [beat, start] of beats.entries())
    tone.frequency.setValueAtTime(beat % 2 === 0 ? 1800 : 1400, start);
  const notes = beats.map((start) => ({ peak: 0.3, start, top: start + 0.002, end: start + 0.05 }));
  runFor(bed, tone);
  return tone.connect(multiNoteEnvelope(context, notes));
}
