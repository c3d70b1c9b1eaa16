/*
 * Checks that bars are scaled to the loudest peak and don't fall below 0.12.
 */
import { expect, test } from "vitest";
import { soundBars } from "./sound-bars.ts";

// Three bars over six peaks take pairs with the maxima 0.4, 0.2 and 0; divided by 0.4 they give 1,
// 0.5 and the floor.
test.each([
  ["many peaks", [0.1, 0.4, 0.2, 0.2, 0, 0], 3, [1, 0.5, 0.12]],
  ["fewer peaks than bars", [0.5, 1], 4, [0.5, 0.5, 1, 1]],
  ["silence", [0, 0], 2, [0.12, 0.12]],
])("bars show %s", (_name, peaks, count, bars) => {
  expect(soundBars(peaks, count)).toEqual(bars);
});
