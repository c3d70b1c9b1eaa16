/*
 * Pins down which cell texts read as numbers, which are merely aligned like them, and what the
 * statistics of a selection make of both.
 */
import { expect, test } from "vitest";
import { listStatistics, selectionStatistics } from "./selection-statistics.ts";
import { looksNumeric, parseNumber } from "./shown-values.ts";

// Commas have to part groups of three, and an exponent needs a capital E and a sign.
test.each([
  ["(1,234.50)", -1234.5],
  ["$-5", -5],
  ["-$ 5", -5],
  ["−7", -7],
  ["€20", 20],
  ["20 €", 20],
  ["12 %", 12],
  ["0.5", 0.5],
  ["1E+3", 1000],
  ["1,23", undefined],
  ["12,3456", undefined],
  ["007", undefined],
  ["(5", undefined],
  ["1e5", undefined],
  ["5 apples", undefined],
  ["", undefined],
])("%s reads as %s", (text, value) => expect(parseNumber(text)?.value).toBe(value));

test.each([
  ["2026-03-02 9:05", true],
  ["2.3.2026", true],
  ["9:05 pm", true],
  ["2026-3-2", false],
  ["Take 2", false],
  ["0012", false],
])("%s stands where numbers stand: %s", (text, isNumeric) => expect(looksNumeric(text)).toBe(isNumeric));

const told = (texts: readonly string[]) =>
  Object.fromEntries(listStatistics(selectionStatistics(texts)).map(({ key, value }) => [key, value]));

test("a selection adds up as its cells show it", () => {
  // A percentage mixed with plain numbers counts as written: 1,234.5 − 100 + 20 + 15.
  expect(told(["1,234.5", "(100)", "€20", "15%"])).toMatchObject({
    sum: "1,169.5",
    count: "4",
    numbers: "4",
  });
  // With percentages alone, the results keep the sign. The average is over the two numbers, while
  // the count takes in "x" but not the empty cell.
  expect(told(["10%", "20%", "", "x"])).toMatchObject({ sum: "30%", average: "15%", max: "20%", count: "3" });
  expect(told(["a", "b"])).toEqual({ count: "2", numbers: "0" });
  expect(told(["7", ""])).toEqual({});
});
