/*
 * Checks when a drag becomes a spot or a box, and how notes with an area are numbered.
 */
import { expect, test } from "vitest";
import { numberedNoteAreas, rectFromPoints } from "./note-area.ts";

// Each row has a start, an end and the expected x, y, width and height. One side above 0.015 is
// enough for a box: 0.01 by 0.02 is one, 0.01 by 0.01 is a spot.
test.each([
  ["a press", [0.4, 0.4], [0.4, 0.4], [0.4, 0.4, 0, 0]],
  ["a trembling hand", [0.4, 0.4], [0.41, 0.39], [0.4, 0.4, 0, 0]],
  ["a flat drag", [0.4, 0.4], [0.41, 0.42], [0.4, 0.4, 0.01, 0.02]],
  ["a drag up and left", [0.6, 0.5], [0.2, 0.25], [0.2, 0.25, 0.4, 0.25]],
  ["a drag beyond the edge", [0.5, 0.5], [1.4, -0.3], [0.5, 0, 0.5, 0.5]],
] as const)("%s", (_, [fromX, fromY], [toX, toY], expected) => {
  const { x, y, width, height } = rectFromPoints({ x: fromX, y: fromY }, { x: toX, y: toY });
  // Rounded to three places, since differences such as 0.42 - 0.4 aren't exact in floating point.
  expect([x, y, width, height].map((value) => Math.round(value * 1000) / 1000)).toEqual(expected);
});

test("notes keep their numbers when some of them have no area", () => {
  const area = { x: 0, y: 0, width: 0, height: 0 };
  expect(numberedNoteAreas([{}, { area }, { area }]).map(({ n }) => n)).toEqual([2, 3]);
});
