/*
 * Checks which moves a plan holds, how a path follows its folder, and what people read when names
 * are taken. Only the last test needs the test cloud: it writes files there and runs a move
 * against them.
 */
import { expect, test } from "vitest";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { rebasePath } from "./moved-paths.ts";
import { moveEntries, planMoveInto } from "./moves.ts";
import { openFiles } from "./testing/open-files.ts";
import { writeTextFile } from "./write-text-file.ts";

const cloud = testCloud();

// In the second row "/a" can't go into itself, which empties the whole plan, so "/c" stays as
// well.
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

// "/a/bc" begins with the same text as "/a/b" but doesn't lie in it.
test.each([
  ["/a/b", "/new"],
  ["/a/b/c", "/new/c"],
  ["/a/bc", undefined],
])("%s follows its folder to %s", (path, followed) => {
  expect(rebasePath(path, "/a/b", "/new")).toBe(followed);
});

test("files that stay where they are, as names are taken, say which", async () => {
  const source = await openFiles(cloud.origin);
  for (const path of ["/1.md", "/2.md", "/3.md", "/Old/1.md", "/Old/3.md"])
    await writeTextFile(source, path, "Monday");
  // "/2.md" is free in "/Old", so the message leaves it out although it isn't moved either.
  const moves = planMoveInto(["/1.md", "/2.md", "/3.md"], "/Old");
  await expect(moveEntries(source, moves)).rejects.toThrow(
    "Nothing was moved. Names already taken there: 1.md and 3.md.",
  );
});
