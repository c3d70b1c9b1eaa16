/*
 * Runs `fileName` on harmless, empty, unsafe and overlong names and compares the whole result.
 */
import { expect, test } from "vitest";
import { fileName } from "./file-name.ts";

test.each([
  ["clip.mp4", "clip.mp4"],
  ["", "File"],
  ["..", "File"],
  ["\0", "File"],
  ["../../etc/passwd", "passwd"],
  [`${"é".repeat(150)}.mp4`, `${"é".repeat(125)}.mp4`],
  [`a.${"b".repeat(300)}`, `a.${"b".repeat(253)}`],
])("%j becomes %j", (given, safe) => {
  expect(fileName(given)).toBe(safe);
});

test("an extremely long name is cut at once", () => {
  // 255 bytes less 4 for ".mp4" leave 251. A kite takes 4, so 62 fit.
  expect(fileName(`${"🪁".repeat(1_000_000)}.mp4`)).toBe(`${"🪁".repeat(62)}.mp4`);
});
