/*
 * Checks which remembered texts count as window bounds, and where a window with given bounds opens
 * on one 1280 by 775 display.
 */
import { expect, test } from "vitest";
import { openingBounds, parseBounds } from "./window-bounds.ts";

test.each([
  ['{"x":-5,"y":0,"width":640,"height":480}', true],
  ['{"x":0,"y":0,"width":600,"height":480}', false],
  ['{"x":0,"y":null,"width":640,"height":480}', false],
  ["null", false],
  ["{", false],
])("remembered bounds %s count: %s", (text, counts) => {
  expect(parseBounds(text) !== undefined).toBe(counts);
});

const left = { x: 900, y: 30, width: 800, height: 600 };

// Left at x 900, the window still shows 1280 - 900 = 380 of its width, enough to drag. At y -300
// its top lies 325 above the display, so only its size is kept.
test.each([
  ["stays where it was left, also partly beside the display", left, left],
  ["whose display is gone opens in the middle", { ...left, x: 3000 }, { width: 800, height: 600 }],
  ["can always be dragged", { ...left, y: -300 }, { width: 800, height: 600 }],
  ["from a larger display fits", { x: 0, y: 25, width: 2400, height: 700 }, { width: 1280, height: 700 }],
  ["fits, too, when it opens for the first time", undefined, { width: 1280, height: 775 }],
])("a window %s", (_, saved, bounds) => {
  expect(openingBounds(saved, { x: 0, y: 25, width: 1280, height: 775 })).toEqual(bounds);
});
