import { expect, test } from "vitest";
import { nextTile } from "./next-tile.ts";

/** Three tiles, then two under the left ones, then a group of one further down. */
const boxes = [
  [0, 0],
  [0, 100],
  [0, 200],
  [80, 0],
  [80, 100],
  [200, 0],
].map(([top = 0, left = 0]) => ({ top, left, bottom: top + 70 }));

test.each([
  [0, "ArrowRight", 1],
  [2, "ArrowRight", 3],
  [0, "ArrowLeft", undefined],
  // The nearest row counts before the nearest column.
  [2, "ArrowDown", 4],
  [4, "ArrowDown", 5],
  [5, "ArrowDown", undefined],
  [5, "ArrowUp", 3],
  [4, "Home", 0],
  [0, "End", 5],
  [0, "a", undefined],
])("from tile %i, %s leads to %s", (from, key, next) => {
  expect(nextTile(boxes, from, key)).toBe(next);
});
