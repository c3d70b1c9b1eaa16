/*
 * Checks the arithmetic of the frames' scale and the grouping of the states, the latter against
 * the real catalogue.
 */
import { expect, test } from "vitest";
import { listUiStates } from "../simulator/ui-states.ts";
import { frameScale } from "./frame-scale.ts";
import { sectionsOf } from "./sections.ts";

// For two columns, 1200 less one gap of 24 leaves 588 for each, and 588 / 1280 is 0.459375. Six
// columns need 120 for gaps, more than the 100 there are.
test.each([
  { headerWidth: 1200, columns: 2, frameWidth: 1280, scale: 0.459375 },
  { headerWidth: 1200, columns: 1, frameWidth: 1280, scale: 0.9375 },
  // The gaps alone take more than there is.
  { headerWidth: 100, columns: 6, frameWidth: 390, scale: 0 },
])("$columns frames in $headerWidth pixels are drawn at $scale", (wall) => {
  expect(frameScale(wall.headerWidth, wall.columns, wall.frameWidth)).toBe(wall.scale);
});

test("the whole wall has every state once; that of the tasks leaves the chat's own and billing out", () => {
  const all = listUiStates();
  // Also compares the order, so the states of one group have to stand together in the catalogue.
  expect(sectionsOf(all, false).flatMap(({ states }) => states)).toEqual(all);
  const tasks = sectionsOf(all, true);
  expect(tasks.map(({ heading, states }) => `${heading} ${states.length}`)).toEqual([
    "Lines 5",
    "Questions 9",
    "Approvals 18",
    "Other asks 2",
    "Several asking 2",
    "Closed asks 1",
    "Results 23",
    "While working 10",
  ]);
  expect(sectionsOf([], true)).toHaveLength(8);
});
