/*
 * Checks how boxes are moved, resized and kept within a piece.
 */
import { expect, test } from "vitest";
import { clampBox, draggedBox } from "./box.ts";

const piece = { width: 1280, height: 720 };
const box = { x: 100, y: 100, w: 200, h: 100 };

test.each([
  ["a body past the edge stops there", undefined, { x: -300, y: 900 }, { x: 0, y: 620, w: 200, h: 100 }],
  ["a corner moves its two edges", "nw", { x: 20, y: 10 }, { x: 120, y: 110, w: 180, h: 90 }],
  [
    "a corner dragged past the others turns the box over",
    "se",
    { x: -250, y: 0 },
    { x: 50, y: 100, w: 50, h: 100 },
  ],
] as const)("%s", (_, corner, by, expected) => {
  // In the last case the right edge goes from 300 to 50, past the left one at 100, so the box
  // spans 50 to 100.
  expect(draggedBox(box, corner, by, piece)).toEqual(expected);
});

test("a box is never too small to hold", () => {
  // The side grows to 12 first, which leaves x at most 1280 - 12 = 1268.
  expect(clampBox({ x: 1279, y: 0, w: 5, h: 5 }, piece)).toEqual({ x: 1268, y: 0, w: 12, h: 12 });
});
