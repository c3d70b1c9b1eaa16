/*
 * Checks the palette's layout for 40 colours, from a wide window down to a box with no height.
 */
import { expect, test } from "vitest";
import { paletteLayout } from "./palette-layout.ts";

test.each([
  ["a wide window", true, undefined, { columns: 16, rows: 3, isStrip: false }],
  ["a tall one", false, 400, { columns: 8, rows: 5, rowHeight: 44, isStrip: false }],
  ["a low one", false, 120, { columns: 16, rows: 3, rowHeight: 40, isStrip: true }],
  ["one without any room", false, 0, { columns: 16, rows: 3, rowHeight: 28, isStrip: true }],
])("40 colours in %s", (_window, isWide, height, layout) => {
  // A partial match, as the wide case leaves `rowHeight` open. At 120 px, 3 rows get 40 each.
  expect(paletteLayout(40, isWide, height)).toMatchObject(layout);
});
