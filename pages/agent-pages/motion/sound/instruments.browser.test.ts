/*
 * Renders cues and beds offline and judges them by their samples: where there is sound, how loud
 * it is, on which side and at what pitch. A test fills in the few fields it cares about, schedules
 * the sound into a fresh context and measures stretches of the result. Times are in seconds from
 * the start of the rendering.
 */
import { expect, test } from "vitest";
import { scheduleBed } from "./bed.ts";
import { cueRecipes } from "./cue-recipes.ts";
import { cueSpan, type SoundCue } from "./cues.ts";
import { motionSampleRate as rate } from "./samples.ts";
import type { SoundBed } from "./sound-design.ts";
import { between, isSame, peakOf } from "./testing/listen.ts";

interface Heard {
  readonly left: Float32Array;
  readonly right: Float32Array;
}

/**
 * Everything has to be scheduled before rendering starts. Each call has its own context, so two
 * renderings share no nodes and can be compared sample by sample.
 */
async function hear(seconds: number, schedule: (into: GainNode) => void): Promise<Heard> {
  const context = new OfflineAudioContext(2, seconds * rate, rate);
  const gain = new GainNode(context);
  gain.connect(context.destination);
  schedule(gain);
  const rendered = await context.startRendering();
  return { left: rendered.getChannelData(0), right: rendered.getChannelData(1) };
}

/**
 * The defaults put a cue at 1 s in a rendering of 3 s, which leaves room to check for silence on
 * either side of it.
 */
const cue = (fields: Partial<SoundCue> & Pick<SoundCue, "kind">): SoundCue => ({
  id: "a",
  at: 1,
  dur: 0.5,
  gain: 1,
  pitch: 0,
  name: "",
  ...fields,
});
const hearCue = (fields: Parameters<typeof cue>[0]) =>
  hear(3, (into) => cueRecipes[fields.kind](cue(fields), into));

const bed = (fields: Partial<SoundBed>): SoundBed => ({
  style: "pulse",
  bpm: 120,
  key: "A",
  gain: 1,
  from: 0,
  to: 5,
  ...fields,
});

/** How often a tone swings each second. */
function pitchOf(samples: Float32Array, from: number, to: number): number {
  // Counts the places where the wave comes up through zero. From the first to the last of n such
  // places there are n - 1 whole swings, so a tone of 2400 Hz has its rises 20 samples apart, and
  // 48,000 / 20 gives 2400 back. The stretch must hold at least two rises, or the result is NaN.
  const part = between(samples, from, to);
  const rises = [...part.keys()].filter((index) => index > 0 && part[index - 1]! < 0 && part[index]! >= 0);
  return ((rises.length - 1) * rate) / (rises.at(-1)! - rises[0]!);
}

/** How strong one frequency is in a stretch of sound. */
function strengthOf(samples: Float32Array, from: number, to: number, frequency: number): number {
  // One term of a Fourier transform. Sine and cosine together make the result independent of the
  // phase, and the factor 2 / length turns the sum into the amplitude of the tone.
  const part = between(samples, from, to);
  let [real, imaginary] = [0, 0];
  for (const [index, sample] of part.entries()) {
    const angle = (2 * Math.PI * frequency * index) / rate;
    real += sample * Math.cos(angle);
    imaginary += sample * Math.sin(angle);
  }
  return (2 * Math.hypot(real, imaginary)) / part.length;
}

// The two numbers are the bounds between which the loudest sample of the cue must lie.
test.each([
  ["hit", 0.8, 1.1],
  ["whoosh", 0.1, 0.6],
  ["riser", 0.1, 0.6],
  ["tick", 0.05, 0.2],
  ["type", 0.05, 0.35],
  ["pop", 0.3, 0.4],
  ["swell", 0.1, 0.7],
] as const)(
  "a %s is heard in its span alone, the same each time, and ends without a click",
  async (kind, least, most) => {
    const { left, right } = await hearCue({ kind });
    const [start, end] = cueSpan(cue({ kind }));
    expect(peakOf(left, 0, start)).toBe(0);
    expect(peakOf(left, end + 0.02, 3)).toBe(0);
    // Both sides count, as a cue may be louder on one of them.
    const loudest = Math.max(peakOf(left, start, end), peakOf(right, start, end));
    expect(loudest).toBeGreaterThan(least);
    expect(loudest).toBeLessThan(most);
    // Whatever is cut off at the very end has died away by then.
    expect(peakOf(left, end - 0.002, 3)).toBeLessThan(0.002);
    // Equal down to the sample, so a recipe can't draw its noise from `Math.random`.
    expect(isSame((await hearCue({ kind })).left, left)).toBe(true);
  },
);

test("the noise of a cue follows from its name", async () => {
  // Only `id` differs here; `name` is empty in both.
  const [one, other] = await Promise.all([hearCue({ kind: "whoosh" }), hearCue({ kind: "whoosh", id: "b" })]);
  expect(isSame(other.left, one.left)).toBe(false);
});

// Pitch counts in semitones: -12 halves the 2400 Hz of a tick, and 12 doubles the 48 Hz of a hit.
// Each window lies where the tone has settled enough to be within 2% of its frequency.
test.each([
  [{ kind: "tick", pitch: 0 }, 1, 1.03, 2400],
  [{ kind: "tick", pitch: -12 }, 1, 1.03, 1200],
  [{ kind: "pop", pitch: 0 }, 1.085, 1.115, 260],
  [{ kind: "hit", pitch: 0, dur: 1 }, 1.2, 1.6, 48],
  [{ kind: "hit", pitch: 12, dur: 1 }, 1.2, 1.6, 96],
] as const)("%j swings from %s to %s s at %s Hz", async (fields, from, to, frequency) => {
  const { left } = await hearCue(fields);
  expect(Math.abs(pitchOf(left, from, to) / frequency - 1)).toBeLessThan(0.02);
});

test("a whoosh crosses from left to right, also when it began before the piece", async () => {
  const { left, right } = await hearCue({ kind: "whoosh", at: 0.1, dur: 1 });
  // The left side leads before the cue's `at` of 0.1 s and the right side after it. The last check
  // wants the sound to be still rising at 0, not squeezed into what is left of its span.
  expect(peakOf(left, 0, 0.1)).toBeGreaterThan(1.3 * peakOf(right, 0, 0.1));
  expect(peakOf(right, 0.3, 0.45)).toBeGreaterThan(1.3 * peakOf(left, 0.3, 0.45));
  expect(peakOf(left, 0.08, 0.12)).toBeGreaterThan(peakOf(left, 0, 0.02));
});

test("typing has its keystrokes, with silence in between", async () => {
  const { left } = await hearCue({ kind: "type", dur: 1, rate: 8 });
  // Cuts the 3 s into slices of 10 ms and marks those that aren't silent. A stroke begins at a
  // loud slice after a quiet one, so two strokes count as one unless a whole quiet slice lies
  // between them.
  const isLoud = Array.from(
    { length: 300 },
    (_, index) => peakOf(left, index / 100, (index + 1) / 100) > 0.01,
  );
  const strokes = isLoud.filter((loud, index) => loud && !isLoud[index - 1]);
  expect(strokes).toHaveLength(8);
  // At 2 strokes a second, 0.05 s has room for a tenth of one, so nothing is typed.
  const none = await hearCue({ kind: "type", dur: 0.05, rate: 2 });
  expect(peakOf(none.left, 0, 3)).toBe(0);
});

test("a pulse beats in time and walks through the chords of its key", async () => {
  const { left } = await hear(5, (into) => scheduleBed(bed({ key: "Am" }), into));
  // At 120 bpm a beat takes 0.5 s, so the 5 s hold ten. Each must be loud in its first 50 ms and
  // have faded before the next.
  for (let beat = 0; beat < 10; beat++) {
    const start = beat / 2;
    expect(peakOf(left, start, start + 0.05)).toBeGreaterThan(0.6);
    expect(peakOf(left, start + 0.35, start + 0.49)).toBeLessThan(0.4);
  }
  // The bass of the second bar, between two kicks.
  const bass = [110, 110 * 2 ** (8 / 12)].map((frequency) => strengthOf(left, 2.3, 2.48, frequency));
  // The second bar starts at 2 s. Its bass has moved from 110 Hz to the note eight semitones
  // above, about 174.6 Hz.
  expect(bass[1]).toBeGreaterThan(3 * bass[0]!);
});

test("a pad changes its chord every eight beats and breathes in between", async () => {
  const { left } = await hear(6, (into) => scheduleBed(bed({ style: "pad", key: "C" }), into));
  // The C nine semitones below the A of 220 Hz, about 130.8 Hz.
  const root = 220 * 2 ** (-9 / 12);
  const strengths = (from: number) =>
    [0, 9].map((semitones) => strengthOf(left, from, from + 0.4, root * 2 ** (semitones / 12)));
  // Eight beats take 4 s, so the first stretch lies in the first chord and the other in the
  // second, whose tone nine semitones up takes over from the root. At 4 s, between the two, the
  // pad is all but silent.
  const [before, after] = [strengths(2), strengths(4.4)];
  expect(before[0]).toBeGreaterThan(3 * before[1]!);
  expect(after[1]).toBeGreaterThan(3 * after[0]!);
  expect(peakOf(left, 3.999, 4.001)).toBeLessThan(0.01);
  expect(peakOf(left, 5, 6)).toBeLessThan(0.001);
});

test("a clock ticks higher and lower in turn", async () => {
  const { left } = await hear(5, (into) => scheduleBed(bed({ style: "clock", from: 1, to: 3 }), into));
  expect(peakOf(left, 0, 1)).toBe(0);
  // Rounded to hundreds of hertz: 1800 and 1400 in turn.
  expect([1, 1.5, 2, 2.5].map((beat) => Math.round(pitchOf(left, beat, beat + 0.03) / 100))).toEqual([
    18, 14, 18, 14,
  ]);
  // The end is exclusive: the beat that would fall on 3 s isn't played.
  expect(peakOf(left, 3, 5)).toBe(0);
});
