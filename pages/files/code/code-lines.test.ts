import { expect, test } from "vitest";
import { codeLines, keepSameLines } from "./code-lines.ts";

test("lines that stay the same keep their colours while others are typed, added and removed", () => {
  const lines = ["one", "two", "three"].map((content) => [{ content, color: "red" }]);
  const coloured = { text: "one\ntwo\nthree", lines };
  const kept = (text: string) =>
    codeLines(text, coloured).map((line) => lines.indexOf(line as (typeof lines)[0]));
  expect(codeLines(coloured.text, coloured)).toBe(lines);
  expect(kept("one\ntwo!\nthree")).toEqual([0, -1, 2]);
  expect(kept("one\nnew\ntwo\nthree")).toEqual([0, -1, 1, 2]);
  expect(kept("one\nthree")).toEqual([0, 2]);
  expect(codeLines("", undefined)).toEqual([[{ content: "" }]]);
});

test("lines that are coloured as before aren't new, also below a place where others came", () => {
  const colour = (...words: readonly string[]) => words.map((content) => [{ content, color: "red" }]);
  const known = colour("one", "two", "three");
  const next = [...colour("one", "new"), [{ content: "two", color: "blue" }], ...colour("three")];
  expect(keepSameLines(next, known).map((line) => known.indexOf(line as (typeof known)[0]))).toEqual([
    0, -1, -1, 2,
  ]);
});
