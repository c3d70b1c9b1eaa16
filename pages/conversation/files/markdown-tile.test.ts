/*
 * Checks which lines a Markdown tile shows and which files get one.
 */
import { expect, test } from "vitest";
import { markdownTileLines, showsMarkdownTile } from "./markdown-tile.ts";

test("a document's first lines read without their markup", () => {
  // The rows of dashes, pipes and colons must vanish, not turn into blank lines.
  const text = "# *Plan*\n\n> Two `cups`\n\n| Shot | Length |\n| --- | :-: |\n| One | 3 s |\n---\n";
  expect(markdownTileLines(text)).toEqual([
    { text: "Plan", isHeading: true },
    { text: "Two cups", isHeading: false },
    { text: "Shot   Length", isHeading: false },
    { text: "One   3 s", isHeading: false },
  ]);
  expect(markdownTileLines("a\n".repeat(99))).toHaveLength(40);
  // A pattern that tried again from each space would take quadratic time here.
  const gap = " ".repeat(500_000);
  expect(markdownTileLines(`a${gap}b`)).toEqual([{ text: `a${gap}b`, isHeading: false }]);
});

// The limit of 512 * 1024 bytes is itself still allowed.
test.each([
  ["a.MD", 524_288, true],
  ["a.md", 524_289, false],
  ["a.txt", 10, false],
])("whether %s of %i bytes is shown by its words", (name, size, expected) => {
  expect(showsMarkdownTile(name, size)).toBe(expected);
});
