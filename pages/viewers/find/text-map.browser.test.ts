/*
 * Checks the way from a DOM point to a text offset, for points inside a text node and between
 * elements.
 */
import { expect, test } from "vitest";
import { textOffsetOfPoint } from "./text-map.ts";

test("a point of the page leads to its place in the text", () => {
  const page = document.createElement("div");
  page.innerHTML = "<span>One </span><br><span>two</span><i></i>";
  const [first, second] = [...page.querySelectorAll("span")].map((span) => span.firstChild as Text);
  const map = { text: "One \ntwo\n", nodes: [first!, second!], starts: [0, 5], paragraphs: [0] };
  expect(textOffsetOfPoint(map, second!, 2)).toBe(7);
  // Between the lines, the next one begins; after the last, the text ends.
  expect(textOffsetOfPoint(map, page, 1)).toBe(5);
  // Behind the last child no node follows, so the offset is the text's length, 9, with its final
  // line break.
  expect(textOffsetOfPoint(map, page, 4)).toBe(9);
  expect(textOffsetOfPoint(map, page, 0)).toBe(0);
});
