/*
 * Checks `compareVersions` against a table, in which parts that aren't numbers leave both sides
 * equal.
 */
import { expect, test } from "vitest";
import { compareVersions } from "./versions.ts";

test.each([
  ["1.10", "1.9", 1],
  ["2", "2.0.0", 0],
  ["401", "402", -1],
  ["26.6", "26.1", 1],
  [".DS_Store", "401", 0],
  ["402.x", "402", 0],
])("%s against %s is %i", (left, right, result) => {
  expect(compareVersions(left, right)).toBe(result);
});
