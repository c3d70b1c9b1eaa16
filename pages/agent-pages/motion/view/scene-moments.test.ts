/*
 * Checks that a moment keeps its share of its scene.
 */
import { expect, test } from "vitest";
import { keptMoment } from "./scene-moments.ts";

const scene = (seg: string, start: number, end: number) => ({ seg, title: seg, start, end });

test("the next version goes on as far into the scene as the last one was", () => {
  const before = [scene("a", 0, 4), scene("b", 4, 8)];
  const after = [scene("new", 0, 2), scene("b", 2, 12)];
  // 6 is halfway through b, and so is 7 once b runs from 2 to 12.
  expect(keptMoment(before, after, 6)).toBe(7);
  expect(keptMoment(before, after, 1)).toBe(1);
});
