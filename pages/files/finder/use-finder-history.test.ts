import { expect, test } from "vitest";
import { arriveAt, finderUpStep, type FinderStep } from "./use-finder-history.ts";

test.each([
  [{ project: "mine", folder: "/a/b" }, false, { project: "mine", folder: "/a" }],
  [{ project: "mine", folder: "/a" }, false, { project: "mine" }],
  [{ project: "mine" }, false, {}],
  [{ project: "mine" }, true, undefined],
  [{}, false, undefined],
])("from %j up (scoped: %s) is %j", (here, scoped, up) => {
  expect(finderUpStep(here, scoped)).toEqual(up);
});

test("going somewhere new forgets what lay ahead, and the oldest of a hundred visits", () => {
  const steps = [{ folder: "/a" }, { folder: "/b" }, { folder: "/c" }];
  expect(arriveAt({ steps, at: 1 }, { folder: "/d" })).toEqual({
    steps: [{ folder: "/a" }, { folder: "/b" }, { folder: "/d" }],
    at: 2,
  });
  expect(arriveAt({ steps, at: 2, target: 0 }, { folder: "/a" }).at).toBe(0);
  let visits: { steps: readonly FinderStep[]; at: number } = { steps: [{ folder: "/0" }], at: 0 };
  for (let visit = 1; visit <= 100; visit++) visits = arriveAt(visits, { folder: `/${visit}` });
  expect(visits.steps).toHaveLength(100);
  expect(visits.steps[0]).toEqual({ folder: "/1" });
});
