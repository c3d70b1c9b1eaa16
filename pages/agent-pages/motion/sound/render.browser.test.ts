/*
 * Renders whole designs through the browser's real audio engine and measures the samples that come
 * out. Raw designs are normalized first, as the renderer expects, and synthetic tones take the
 * place of decoded files, so levels and times can be predicted. The cases cover level and
 * loudness, ducking, the separate music channels, repeatability, cancelling and refused input.
 */
import { expect, test } from "vitest";
import { measureLoudness } from "./loudness.ts";
import { type MotionTracks, renderMotionSound } from "./render.ts";
import { type DecodedTrack, motionSampleRate as rate, type RenderedSound } from "./samples.ts";
import { normalizeSoundDesign } from "./sound-design.ts";
import { isSame, peakOf, tone } from "./testing/listen.ts";

/**
 * The highest sample a master may reach, 2 dB below full level, or about 0.794.
 */
const ceiling = 10 ** (-2 / 20);

/** A file with the same tone on both sides. */
function toneFile(...of: Parameters<typeof tone>): DecodedTrack {
  const side = tone(...of);
  return { channels: [side, side], sampleRate: rate };
}

/**
 * Both assertions hold because the designs used here are valid and nothing cancels the render.
 */
async function render(raw: object, tracks?: MotionTracks, apart?: boolean): Promise<RenderedSound> {
  return (await renderMotionSound(normalizeSoundDesign(raw)!, undefined, tracks, apart))!;
}

function loudest({ channels }: RenderedSound): number {
  return Math.max(...channels.map((side) => peakOf(side)));
}

const music = { src: "theme.mp3" };
const ticks = Array.from({ length: 12 }, (_, index) => ({ id: `${index}`, kind: "tick", at: index / 4 }));

test("a mix of cues alone keeps its level, and is as long as asked", async () => {
  const quiet = await render({ duration: 3.00001, cues: ticks.map((cue) => ({ ...cue, gain: 0.2 })) });
  const loud = await render({ duration: 3.00001, cues: ticks });
  // 3.00001 s at 48,000 Hz is 144,000.48 samples, which is rounded up so that the end isn't cut.
  expect(quiet.channels.map(({ length }) => length)).toEqual([144_001, 144_001]);
  // Gains of 1 and 0.2 must stay five times apart: raising the quiet mix towards the target would
  // bring them closer.
  expect(loudest(loud) / loudest(quiet)).toBeCloseTo(5, 3);
});

test("a bed lets the mix be raised, by 1.6 times at most", async () => {
  const cues = ticks.map((cue) => ({ ...cue, gain: 0.2 }));
  const alone = await render({ duration: 3, cues });
  // The bed has no gain and adds no sound, but its presence alone allows the master to raise the
  // mix.
  const withBed = await render({ duration: 3, cues, bed: { style: "pad", gain: 0 } });
  expect(loudest(withBed) / loudest(alone)).toBeCloseTo(1.6, 4);
});

// Quiet music is first brought to -22 and then raised by 1.6 at most, which is 4.08 dB, so it
// stops short of -16. Loud music arrives about 12 dB above -22, from a gain of 2 and a level of 6,
// and is brought down to -16. With a voice the target is -14.
test.each([
  ["quiet music", { music }, { music: toneFile(12, 0.05) }, -22 + 4.08],
  ["loud music", { music: { ...music, gain: 2, level: 6 } }, { music: toneFile(12, 0.9) }, -16],
  ["a quiet voice", { voice: music }, { voice: toneFile(12, 0.02) }, -14],
  [
    "a voice over music",
    { voice: music, music },
    { voice: toneFile(12, 0.5), music: toneFile(12, 0.5, 800) },
    -14,
  ],
  [
    "far too many hits",
    { cues: Array.from({ length: 80 }, (_, index) => ({ id: `${index}`, kind: "hit", at: index / 8 })) },
    {},
    -16,
  ],
] as const)("%s comes out at its loudness, below the ceiling", async (_name, raw, tracks, loudness) => {
  const sound = await render({ duration: 12, ...raw }, tracks);
  expect(Math.abs((await measureLoudness(sound.channels)) - loudness)).toBeLessThan(0.6);
  expect(loudest(sound)).toBeLessThanOrEqual(ceiling + 1e-6);
  expect(sound.channels.every((side) => side.every(Number.isFinite))).toBe(true);
});

test("music goes down under a voice and for a hit, and comes back", async () => {
  // The voice file lasts two seconds and so ends at 5 s; with 0.19 s of hold and 0.4 s of release
  // the music is back by 5.7. The hit is silent but still makes its dip, because the dip looks at
  // kind and time and not at gain. It is over 0.27 s later, before 8.5.
  const design = {
    duration: 10,
    music,
    voice: { src: "voice.mp3", from: 3 },
    cues: [{ id: "hit", kind: "hit", at: 8, gain: 0 }],
  };
  const tracks = { music: toneFile(10, 0.3, 480), voice: toneFile(2, 0.3) };
  const [alone] = (await render(design, tracks, true)).music!;
  // The reference is taken after the fade in, which lasts 0.4 s, and before the voice.
  const full = peakOf(alone, 1, 2);
  const under = 10 ** (-5 / 20);
  for (const [time, level] of [
    [3.5, under],
    [4.9, under],
    [5.7, 1],
    [8, 0.53],
    [8.5, 1],
  ] as const)
    expect(Math.abs(peakOf(alone, time, time + 0.02) / full - level)).toBeLessThan(0.03);
});

test("the music alone is just what the mix has of it", async () => {
  const design = { duration: 4, music: { ...music, from: 1, to: 3, offset: 0.5, gain: 2 } };
  const sound = await render(design, { music: toneFile(4, 0.5) }, true);
  const [left, right] = sound.channels;
  // Nothing else sounds in this design, so both pairs of channels must agree sample by sample,
  // mastering included.
  expect(isSame(sound.music![0], left) && isSame(sound.music![1], right)).toBe(true);
  expect(peakOf(left, 0, 1)).toBe(0);
  expect(peakOf(left, 1.4, 2)).toBeGreaterThan(0.1);
  expect(peakOf(left, 3, 4)).toBe(0);
});

test("the same piece gives the same samples", async () => {
  // Any randomness that didn't follow from the design itself would show up here as a differing
  // sample.
  const cues = ["hit", "whoosh", "riser", "type", "swell", "pop"].map((kind) => ({ id: kind, kind, at: 1 }));
  const design = { duration: 2, cues, bed: { style: "pulse" }, music };
  const one = await render(design, { music: toneFile(2, 0.5) });
  const other = await render(design, { music: toneFile(2, 0.5) });
  expect(one.channels.map((side, index) => isSame(side, other.channels[index]!))).toEqual([true, true]);
});

test("slices too short to matter are left out", async () => {
  const tracks = { music: toneFile(1, 0.5), voice: toneFile(1, 0.5) };
  // 0.04 s is 1920 samples, below the limit of 2400; the 0.3 s further down are 14,400 and play.
  const short = { src: "a.mp3", to: 0.04 };
  const silent = await render({ duration: 1, music: short, voice: short }, tracks, true);
  expect(loudest(silent)).toBe(0);
  expect(silent.music).toBeUndefined();
  const brief = await render({ duration: 1, voice: { ...short, to: 0.3 } }, tracks);
  expect(loudest(brief)).toBeGreaterThan(0.1);
});

test("a render that nobody wants any more gives nothing, wherever it is", async () => {
  const design = normalizeSoundDesign({ duration: 1, music, voice: music })!;
  const tracks = { music: toneFile(1, 0.5), voice: toneFile(1, 0.5) };
  let asked = 0;
  // This first run never cancels and just counts how often the renderer asks. The loop then
  // cancels at each of those questions in turn, so every place that asks must lead to no result.
  expect(await renderMotionSound(design, () => ++asked < 0, tracks)).toBeDefined();
  expect(asked).toBeGreaterThanOrEqual(6);
  for (let last = 1; last <= asked; last++) {
    let count = 0;
    expect(await renderMotionSound(design, () => ++count >= last, tracks)).toBeUndefined();
  }
});

test("a file at another rate is refused", async () => {
  // The design names no music, yet the file is refused, as rates are checked before anything else.
  const track = { ...toneFile(1, 1), sampleRate: 44_100 };
  await expect(render({ duration: 1 }, { music: track })).rejects.toThrow(
    "a track is decoded at 48000 Hz, not 44100",
  );
});
