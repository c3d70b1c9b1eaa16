/*
 * Checks the lookups in offsets.ts against a short list with hidden entries and a long one of
 * equal rows.
 */
import { expect, test } from "vitest";
import { indexAt, offsetsOf, stepVisible, visibleRange } from "./offsets.ts";

/** The third and the fourth of eight are hidden. */
const offsets = offsetsOf(8, (index) => (index === 2 || index === 3 ? 0 : 10));

test("a position leads to what can be seen there, and never beyond the last", () => {
  // The offsets are 0, 10, 20, 20, 20, 30, 40, 50, 60. Entries 2, 3 and 4 all begin at 20, and the
  // last of them is the visible one.
  expect([0, 9, 10, 20, 59, 500, -5].map((position) => indexAt(offsets, position))).toEqual([
    0, 0, 1, 4, 7, 7, 0,
  ]);
});

test("a step passes over what is hidden and stops at the edge", () => {
  expect([stepVisible(offsets, 1, 1), stepVisible(offsets, 4, -1), stepVisible(offsets, 1, 99)]).toEqual([
    4, 1, 7,
  ]);
  expect([stepVisible(offsets, -1, 1), stepVisible(offsets, 8, -1)]).toEqual([0, 7]);
});

test("what is drawn changes in whole blocks", () => {
  const rows = offsetsOf(1000, () => 24);
  // Rows 10 to 20 are in view; with 8 more on each side that is 2 to 28, widened to blocks of 4: 0
  // to 31.
  expect(visibleRange(rows, 240, 240, 8, 4)).toEqual([0, 31]);
  expect(visibleRange(rows, 24 * 500, 240, 8, 4)).toEqual([492, 519]);
  expect(visibleRange(rows, 24 * 502, 239, 8, 4)).toEqual([492, 519]);
  expect(visibleRange(rows, 24 * 990, 240, 8, 4)[1]).toBe(999);
  expect(visibleRange([0], 0, 240, 8, 4)).toEqual([0, -1]);
});
