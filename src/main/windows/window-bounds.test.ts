import { expect, test } from "vitest";
import { parseBounds, reachable } from "./window-bounds.ts";

test.each([
  ['{"x":-5,"y":0,"width":640,"height":480}', true],
  ['{"x":0,"y":0,"width":600,"height":480}', false],
  ['{"x":0,"y":null,"width":640,"height":480}', false],
  ["null", false],
  ["{", false],
])("remembered bounds %s count: %s", (text, counts) => {
  expect(parseBounds(text) !== undefined).toBe(counts);
});

test.each([
  ["across two displays", { x: 900, y: 30, width: 800, height: 600 }, true],
  ["on a display that is gone", { x: 3000, y: 30, width: 800, height: 600 }, false],
  ["with its top edge above the display", { x: 0, y: -300, width: 800, height: 600 }, false],
])("a window %s can be dragged: %s", (_, bounds, expected) => {
  const displays = [
    { x: 0, y: 25, width: 1000, height: 800 },
    { x: 1000, y: 0, width: 1000, height: 800 },
  ];
  expect(reachable(bounds, displays)).toBe(expected);
});
