/*
 * Checks where something new lands for a wanted moment, and which spellings of a time are read.
 */
import { expect, test } from "vitest";
import { parseNoteTime, placeMoment } from "./place-moment.ts";

const scenes = [
  { seg: "a", title: "A", start: 0, end: 4 },
  { seg: "b", title: "B", start: 4, end: 9 },
];

test.each([
  [3, "insert", false, "Between A and B", 4],
  [1, "insert", false, "Before A", 0],
  [8.2, "insert", false, "At the end", 9],
  [8.97, "insert", false, "At the end", 8.97],
  [2, "overlay", false, "Over A from 0:02.0", 2],
  [6, "insert", true, "Inside B at 0:06.0", 6],
  // At the very start of a scene there is nothing to be inside of.
  [4.02, "insert", true, "Between A and B", 4],
] as const)("something at %s s to %s (exactly: %s) goes %s", (seconds, mode, exact, where, at) => {
  // 8.2 is nearer to the end than to the start of B and moves to 9, whereas 8.97 is within 0.05 of
  // the end and keeps its own time.
  expect(placeMoment(scenes, 9, { seconds, mode, exact })).toMatchObject({ where, at, mode });
});

test("a time is read with and without minutes, and half of one is none", () => {
  expect(["1:05.5", "65.5", " 0:01.5 ", "7", "1:", "1:123", "soon"].map(parseNoteTime)).toEqual([
    65.5,
    65.5,
    1.5,
    7,
    undefined,
    undefined,
    undefined,
  ]);
});
