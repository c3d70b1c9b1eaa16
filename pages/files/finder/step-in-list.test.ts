import { expect, test } from "vitest";
import { stepInList } from "./step-in-list.ts";

test.each([
  [5, "down", 4, 9],
  // The last row is shorter.
  [7, "down", 4, 9],
  [8, "down", 4, undefined],
  [9, "right", 4, undefined],
  [3, "up", 4, undefined],
  [4, "up", 4, 0],
  [3, "down", undefined, 4],
  [3, "right", undefined, undefined],
] as const)("from %i %s among %s columns leads to %s", (index, direction, columns, target) => {
  expect(stepInList(index, direction, 10, columns)).toBe(target);
});
