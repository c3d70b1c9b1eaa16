import { expect, test } from "vitest";
import { findCountText } from "./find-count.ts";
import { findTextMatches } from "./find-text-matches.ts";
import { foldText } from "./normalised-text.ts";

/** What is found, as it stands in the text. */
function found(text: string, query: string): readonly string[] {
  return findTextMatches([foldText(text)], query).map(({ start, end }) => text.slice(start, end));
}

test.each([
  ["The Glaze, the glaze", "GLAZE", ["Glaze", "glaze"]],
  ["aaaaaa", "AA", ["aa", "aa", "aa"]],
  ["across a\nline  break", "line break", ["line  break"]],
  ["a soft\u00ADened edge", "softened", ["soft\u00ADened"]],
  ["“Don’t”, she said – twice", `"don't", she said - twice`, ["“Don’t”, she said – twice"]],
  ["6″ by 4′", `6" by 4'`, ["6″ by 4′"]],
  ["a ﬁne ligature", "fine", ["ﬁne"]],
  ["ends in 𝒜", "a", ["𝒜"]],
  ["café", "cafe\u0301", ["café"]],
  ["İstanbul and istanbul", "istanbul", ["istanbul"]],
  ["anything", "  ", []],
])("in %j, %j finds %j", (text, query, expected) => {
  expect(found(text, query)).toEqual(expected);
});

test.each([
  [undefined, ""],
  ["reading" as const, "…"],
  [{ at: -1, total: 0, more: true, searched: "100 pages" }, "None in 100 pages"],
  [{ at: 0, total: 0, more: false, searched: "8 pages" }, "None"],
  [{ at: 2, total: 1200, more: true }, "3 of 1,200+"],
  [{ at: -1, total: 12, more: false }, "12"],
])("%j reads %j", (count, text) => {
  expect(findCountText(count)).toBe(text);
});
