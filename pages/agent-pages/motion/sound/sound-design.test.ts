/*
 * Feeds raw, partly malformed designs to the normalizer and checks what remains: fields forced
 * into bounds, unusable parts dropped, and the amount of work limited. The same goes for track
 * paths, which must stay relative and within the piece. The last table fixes when each kind of cue
 * starts and stops sounding around its moment.
 */
import { expect, test } from "vitest";
import { cueSpan } from "./cues.ts";
import { normalizeSoundDesign } from "./sound-design.ts";
import { checkTrackPath, joinPieceFolder } from "./track-path.ts";

/**
 * Supplies a valid duration, without which the whole design would be refused.
 */
const design = (fields: object, pageDuration?: number) =>
  normalizeSoundDesign({ duration: 60, ...fields }, pageDuration);
const cuesOf = (...cues: readonly unknown[]) => design({ cues })?.cues ?? [];

// A page of 10 s cuts a design of 30 s to 12, and 120 s is the most even on a longer page. A page
// duration that is no number doesn't count.
test.each([
  [undefined, undefined, undefined],
  [[], undefined, undefined],
  [{ duration: "8" }, undefined, undefined],
  [{ duration: -1 }, undefined, undefined],
  [{ duration: 30 }, 10, 12],
  [{ duration: 300 }, 600, 120],
  [{ duration: 300 }, Number.NaN, 120],
])("%j on a page of %s seconds lasts %s", (raw, pageDuration, duration) => {
  expect(normalizeSoundDesign(raw, pageDuration)?.duration).toBe(duration);
});

test("a design keeps what it may say, within bounds, always in the same order", () => {
  // Numbers out of range go to the nearest bound, such as a duration of 5 to 2 and a gain of -1 to
  // 0, while values of the wrong type get a default, such as 18 for the rate. The empty `el`
  // disappears, and the missing name is taken from the id.
  const hit = { seg: "intro", el: "", rate: "fast", id: "a", kind: "hit", dur: 5, gain: -1, pitch: "high" };
  const raw = {
    missing: ["a bell", "", 7],
    voice: { src: "./voice/Take 2.WAV", offset: 900 },
    music: { src: "theme.mp3", from: 2, to: 1000, gain: 3, level: 9 },
    bed: { style: "pad", key: "H", bpm: 10, from: 5, to: 3 },
    cues: [hit, { id: "b", kind: "tick", at: 99, name: "" }],
    duration: 60,
    script: "alert(1)",
  };
  const a = { id: "a", kind: "hit", at: 0, dur: 2, gain: 0, pitch: 0, rate: 18, name: "a", seg: "intro" };
  const b = { id: "b", kind: "tick", at: 60, dur: 0.4, gain: 1, pitch: 0, name: "" };
  // Compared as text because toEqual ignores the order of keys.
  expect(JSON.stringify(normalizeSoundDesign(raw))).toBe(
    JSON.stringify({
      duration: 60,
      cues: [a, b],
      bed: { style: "pad", bpm: 40, key: "A", gain: 1, from: 5, to: 3 },
      music: { src: "theme.mp3", from: 2, to: 60, offset: 0, gain: 2, level: 6 },
      voice: { src: "voice/Take 2.WAV", from: 0, to: 60, offset: 240 },
      missing: ["a bell"],
    }),
  );
});

test("beds of no known style and music that never sounds are left out", () => {
  // Music from 4 to 4 has no length, so it goes the way of the unknown style.
  expect(design({ bed: { style: "jazz" }, music: { src: "a.mp3", from: 4, to: 4 }, voice: null })).toEqual({
    duration: 60,
    cues: [],
    missing: [],
  });
});

test("of cues with one name the first that can sound stays", () => {
  // The cue of unknown kind doesn't use up the name, so the pop gets it and the later hit loses
  // out.
  const cues = cuesOf(
    { id: "a", kind: "bang" },
    { id: "a", kind: "pop", at: 1 },
    { id: "a", kind: "hit", at: 2 },
    { id: "", kind: "hit" },
    null,
  );
  expect(cues.map(({ kind }) => kind)).toEqual(["pop"]);
});

test("no cue after the 160th is looked at", () => {
  // These have no id and give no cue, but they still count: `last` is the 160th entry and `late`
  // the 161st.
  const skipped = Array.from({ length: 159 }, () => ({ kind: "tick" }));
  expect(cuesOf(...skipped, { id: "last", kind: "tick" }, { id: "late", kind: "tick" })).toHaveLength(1);
});

test("what would take too long to render makes way for what still fits", () => {
  const swells = Array.from({ length: 159 }, (_, index) => ({
    id: `${index}`,
    kind: "swell",
    at: index / 6,
    dur: 1,
  }));
  expect(cuesOf(...swells)).toHaveLength(80);

  const typing = { id: "typing", kind: "type", dur: 30 };
  // Eighty swells of one second fill the limit, so 77 leave room for three more. The typing is
  // shortened from 30 s to 9 to fit into that, and nothing is left for the tick.
  const withTyping = cuesOf(...swells.slice(0, 77), typing, { id: "tick", kind: "tick" });
  expect(withTyping.at(-1)).toMatchObject({ id: "typing", dur: 9 });

  // The whoosh takes nearly all the room of the eightieth swell. What remains is too little for
  // even a shortened typing or a tick, so both are dropped.
  const almostFull = [...swells.slice(0, 79), { id: "whoosh", kind: "whoosh", dur: 2.97 }, typing];
  const tick = { id: "tick", kind: "tick" };
  expect(
    cuesOf(...almostFull, tick)
      .slice(79)
      .map(({ id }) => id),
  ).toEqual(["whoosh"]);
});

// One leading "./" is removed and letter case is kept. Absolute paths, parent folders, empty
// segments, addresses, backslashes, control characters and other file types give nothing.
test.each([
  ["./music/Theme.MP3", "music/Theme.MP3"],
  ["a b/ü.m4a", "a b/ü.m4a"],
  ["/etc/a.wav", undefined],
  ["../a.wav", undefined],
  ["music/../../a.wav", undefined],
  ["././a.wav", undefined],
  ["a//b.wav", undefined],
  ["https://example.com/a.wav", undefined],
  ["a\\b.wav", undefined],
  ["a\u0000.wav", undefined],
  ["a.ogg", undefined],
  [undefined, undefined],
])("a track at %s is read from %s", (src, path) => {
  expect(checkTrackPath(src)).toBe(path);
});

test("a track's path counts from the piece or from the top", () => {
  expect(joinPieceFolder("motion/launch", "music/a.mp3")).toBe("motion/launch/music/a.mp3");
  // A path that already begins with the piece's folder must not get it twice.
  expect(joinPieceFolder("motion/launch", "motion/launch/a.mp3")).toBe("motion/launch/a.mp3");
  expect(joinPieceFolder("", "a.mp3")).toBe("a.mp3");
});

test("a path is no longer than 512 characters", () => {
  // With the four characters of ".mp3" this makes exactly 512, the longest that passes.
  const name = "a".repeat(508);
  expect(checkTrackPath(`${name}.mp3`)).toBe(`${name}.mp3`);
  expect(checkTrackPath(`a${name}.mp3`)).toBeUndefined();
});

test.each([
  ["whoosh", 8.7, 10.7],
  ["swell", 8.6, 10.6],
  ["riser", 8, 10.1],
  ["hit", 10, 12],
  ["tick", 10, 10.04],
  ["pop", 10, 10.13],
  ["type", 10, 12],
] as const)("a %s at 10 s sounds from %s to %s", (kind, start, end) => {
  // All have a duration of 2 s, but a whoosh has 1.3 s of it before its moment and a swell 1.4 s.
  // A riser leads up to the moment and rings for 0.1 s after it, while tick and pop have fixed
  // lengths.
  const span = cueSpan({ id: "a", kind, at: 10, dur: 2, gain: 1, pitch: 0, name: "" });
  expect(span[0]).toBeCloseTo(start, 9);
  expect(span[1]).toBeCloseTo(end, 9);
});
