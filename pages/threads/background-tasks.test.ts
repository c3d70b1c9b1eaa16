/*
 * Checks where rowAfter puts the focus: after the last known row, else on a new one, else the
 * last.
 */
import { expect, test } from "vitest";
import { rowAfter } from "./background-tasks.ts";

test.each([
  ["old", ["new", "old", "older"], "older"],
  ["old", ["new", "old"], "new"],
  ["old", ["old"], "old"],
  ["gone", [], undefined],
])("after older rows came to %s, %j have the focus at %s", (known, rows, focused) => {
  expect(rowAfter(new Set([known]), rows)).toBe(focused);
});
