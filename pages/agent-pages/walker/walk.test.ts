import { expect, test } from "vitest";
import { fidget, goOn, startWalk, type Walk, type WalkMode } from "./walk.ts";

function after(seconds: number, mode: WalkMode, width = 400, grewAt = -1, from = startWalk(width)): Walk {
  let walk = from;
  for (let frame = 0; frame < seconds * 20; frame++)
    walk = goOn(walk, { mode, now: frame * 50, seconds: 0.05, width, grew: frame * 50 === grewAt });
  return walk;
}

test("the figure walks from side to side, and stands while the agent waits", () => {
  expect(after(1, "walk")).toMatchObject({ x: expect.closeTo(160) as number, face: 1 });
  expect(after(8, "walk")).toMatchObject({ face: -1 });
  expect(after(3, "wait")).toMatchObject({ x: 120, step: 0 });
});

test("a page that grows sends it the other way, and not again at once", () => {
  const right = { ...startWalk(400), x: 300 };
  expect(after(1, "walk", 400, 500, right).face).toBe(-1);
  const turned = after(1, "walk", 400, 500, right);
  expect(
    goOn({ ...turned, x: 100 }, { mode: "walk", now: 1000, seconds: 0.05, width: 400, grew: true }).face,
  ).toBe(-1);
});

test("who waits turns around, or goes a few steps where there is room for them", () => {
  const waiting = startWalk(400);
  expect(fidget(waiting, 400, 0)).toMatchObject({ x: 120, face: -1 });
  expect(after(3, "wait", 400, -1, fidget(waiting, 400, 30))).toMatchObject({ x: 150, goal: undefined });
  expect(fidget({ ...waiting, x: 390 }, 400, 30).goal).toBe(360);
});

test("who strolls looks back for a moment", () => {
  expect([3, 4, 5].map((seconds) => after(seconds, "stroll").face)).toEqual([1, -1, 1]);
});

test("where there is no room it stays at the side", () => {
  expect(after(2, "walk", 10).x).toBe(8);
});
