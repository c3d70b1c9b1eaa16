import { expect, test } from "vitest";
import { rebasePath } from "./moved-paths.ts";
import { planMoveInto } from "./moves.ts";

test.each([
  [["/a"], "/a/b", []],
  [["/a", "/c"], "/a", []],
  [["/Docs/x", "/y"], "/Docs", ["/Docs/y"]],
  [["/skills/x/SKILL.md"], "/Docs", []],
  [["/skills/x"], "/skills/y", []],
  [["/skills/x"], "/Docs", ["/Docs/x"]],
  [["/Docs/x"], "/", ["/x"]],
])("%j goes into %s as %j", (paths, folder, targets) => {
  expect(planMoveInto(paths, folder).map(({ to }) => to)).toEqual(targets);
});

test.each([
  ["/a/b", "/new"],
  ["/a/b/c", "/new/c"],
  ["/a/bc", undefined],
])("%s follows its folder to %s", (path, followed) => {
  expect(rebasePath(path, "/a/b", "/new")).toBe(followed);
});
