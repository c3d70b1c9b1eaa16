/*
 * Checks the steps between looks in the carousel's row, and how the palette lays out 40 colours
 * for different windows and heights.
 */
import { expect, test } from "vitest";
import { neighbourLook } from "./look-choices.ts";
import { paletteLayout } from "./palette-layout.ts";

test.each([
  // Six ready-made looks stand on the left of the first, painted ones on its right.
  { from: 0, steps: 1, count: 8, to: 1 },
  { from: 0, steps: -1, count: 8, to: 6 },
  { from: 6, steps: -1, count: 8, to: 7 },
  { from: 7, steps: 1, count: 8, to: 6 },
  { from: 6, steps: 1, count: 8, to: 0 },
  { from: 7, steps: -1, count: 8, to: undefined },
  { from: 5, steps: 1, count: 8, to: undefined },
  { from: 0, steps: -1, count: 6, to: undefined },
])("of $count looks, $to is $steps from $from", ({ from, steps, count, to }) => {
  // From 0 one step back is position -1, which is index 6 - 1 + 1 = 6. With only 6 looks that
  // index doesn't exist, so the result is undefined.
  expect(neighbourLook(from, steps, count)).toBe(to);
});

test.each([
  ["a wide window", true, undefined, { columns: 16, rows: 3, rowHeight: 36, isStrip: false }],
  ["a narrow one with room", false, 300, { columns: 8, rows: 5, rowHeight: 44, isStrip: false }],
  ["a narrow one without", false, 200, { columns: 16, rows: 3, rowHeight: 44, isStrip: true }],
  ["a box not measured yet", false, undefined, { columns: 16, rows: 3, rowHeight: 36, isStrip: true }],
] as const)("40 colours in %s", (_case, isWide, height, layout) => {
  // At 300 px, 5 rows could take 60 px each, but a row stops at 44.
  expect(paletteLayout(40, isWide, height)).toEqual(layout);
});
