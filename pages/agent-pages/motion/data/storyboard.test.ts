import { expect, test } from "vitest";
import { parseStoryboard, posterMoment, sheetSize, stillAt } from "./storyboard.ts";

const good = {
  page: "a".repeat(64),
  duration: 15,
  step: 0.1,
  cell: { w: 160, h: 90 },
  columns: 8,
  count: 150,
};

test.each([
  ["one still more than fit", { count: 151 }, true],
  ["two stills more than fit", { count: 152 }, false],
  ["another length", { duration: 15.06 }, false],
  ["the flattest stills", { cell: { w: 320, h: 80 } }, true],
  ["stills that are too flat", { cell: { w: 320, h: 79 } }, false],
  ["a digest in capitals", { page: "A".repeat(64) }, false],
  ["no cell", { cell: undefined }, false],
])("a storyboard with %s", (_, change, isTaken) => {
  expect(parseStoryboard({ ...good, ...change }, 15) !== undefined).toBe(isTaken);
});

test("a moment's still lies in its row and column, and the last one stands for all that follows", () => {
  const board = { ...good, duration: 10, step: 0.5, columns: 2, count: 20 };
  expect(sheetSize(board)).toEqual({ w: 320, h: 900 });
  expect(stillAt(board, posterMoment(10))).toEqual({ x: 160, y: 90 });
  expect(stillAt(board, 99)).toEqual({ x: 160, y: 810 });
});
