import { expect, test } from "vitest";
import { paragraphStarts } from "./paragraph-starts.ts";

/** Each line with its place from the top; a letter is half as wide as it is high. */
function paragraphs(lines: readonly (readonly [text: string, top: number, height?: number])[]) {
  const starts = lines.map((_, index) => lines.slice(0, index).join("").length);
  const items = lines.map(([str, top, height = 10]) => ({
    str,
    dir: "ltr",
    width: (str.length * height) / 2,
    height,
    transform: [height, 0, 0, height, 50, 800 - top],
    fontName: "",
    hasEOL: true,
  }));
  const found = paragraphStarts(items, starts);
  return lines.flatMap(([text], index) => (found.includes(starts[index]!) ? [text] : []));
}

test.each([
  [
    "a heading, and lines that are full",
    [
      ["The idea", 10, 14],
      ["People remember the morning", 30],
      ["they held it, first light", 45],
      ["and a last sip.", 60],
    ],
    ["The idea", "People remember the morning"],
  ],
  [
    "a list, whose lines have room left",
    [
      ["05:30 Jonas", 10],
      ["05:45 Camera and sound, by the back", 25],
      ["door", 40],
      ["07:00 Priya, with bread", 55],
    ],
    ["05:30 Jonas", "05:45 Camera and sound, by the back", "07:00 Priya, with bread"],
  ],
  [
    "lines that stand further apart",
    [
      ["One table, one lens", 10],
      ["and a sun that moves", 25],
      ["Every cup is real", 50],
    ],
    ["One table, one lens", "Every cup is real"],
  ],
] as const)("tells %s", (_, lines, expected) => {
  expect(paragraphs(lines)).toEqual(expected);
});
