/*
 * Plays `keptId` against a real temporary folder: made, read again, then replaced after damage.
 */
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { keptId } from "./install-id.ts";

test("an id is kept for good, and a damaged file gets a new one", async () => {
  const folder = await mkdtemp(join(tmpdir(), "install-id-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const read = () => keptId(folder, "notification-device");
  const first = await read();
  expect(await read()).toBe(first);
  // The first line is still a valid id, but the pattern must match the whole trimmed text, and
  // trimming doesn't remove a NUL.
  await writeFile(join(folder, "notification-device"), `${first}\n\0\n`);
  const second = await read();
  expect(second).not.toBe(first);
  expect((await readFile(join(folder, "notification-device"), "utf8")).trim()).toBe(second);
});
