/*
 * Runs the log writer against real files in temporary folders. The tests cover the order of lines,
 * the move of a full `main.log` to `main.1.log`, and failures that must not reach the caller.
 * Lines are queued, so a test awaits the promise of its latest call before it looks at the disk.
 */
import { mkdtemp, readFile, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openLog } from "./log.ts";

/**
 * The same 4 * 1024 * 1024 as in log.ts, which doesn't export it: both have to change together.
 */
const limitBytes = 4_194_304;

async function folder(): Promise<string> {
  const made = await mkdtemp(join(tmpdir(), "zumo-log-"));
  onTestFinished(() => rm(made, { recursive: true }));
  return made;
}

test("lines keep the order of their calls, and details may replace a head member", async () => {
  const logs = join(await folder(), "made", "on demand");
  const log = openLog(logs, "main");
  // Not awaited: the second call queues behind this one, so its promise alone vouches for both
  // lines.
  void log("first", { path: "/Users/Ünal" });
  await log("second", { event: "renamed", error: "x\ny" });
  const lines = (await readFile(join(logs, "main.log"), "utf8")).split("\n");
  expect(lines).toHaveLength(3);
  expect(JSON.parse(lines[0]!)).toMatchObject({ pid: process.pid, event: "first", path: "/Users/Ünal" });
  // Spreading the details over the head replaces the value of `event` but leaves the key in its
  // place.
  expect(Object.keys(JSON.parse(lines[1]!))).toEqual(["at", "pid", "event", "error"]);
  expect(JSON.parse(lines[1]!).event).toBe("renamed");
});

test("a file is filled to its last byte, and the line that passes it starts a new one", async () => {
  const logs = await folder();
  const file = join(logs, "main.log");
  const lengthOf = async (log: ReturnType<typeof openLog>) => {
    const before = (await stat(file)).size;
    await log("ä");
    return (await stat(file)).size - before;
  };
  await writeFile(file, "");
  // Time stamp and pid keep their length within a run, so the length measured once holds for the
  // next "ä" line, whose letter takes two bytes.
  const length = await lengthOf(openLog(logs, "main"));

  await writeFile(join(logs, "main.1.log"), "older");
  await writeFile(file, "x".repeat(limitBytes - length));
  // A log counts its file only when opened, so it must be opened after the file was filled up.
  const log = openLog(logs, "main");
  await log("ä");
  expect((await stat(file)).size).toBe(limitBytes);
  await log("next");
  expect((await stat(join(logs, "main.1.log"))).size).toBe(limitBytes);
  expect(JSON.parse(await readFile(file, "utf8")).event).toBe("next");

  // Cut by somebody else: the count in memory is stale and must not rotate the short file.
  await log("fills", { text: "x".repeat(limitBytes - 500) });
  await writeFile(file, "short\n");
  await log("stays", { text: "x".repeat(500) });
  expect(await readFile(file, "utf8")).toMatch(/^short\n.*"stays"/);
});

test("an unwritable folder costs the lines, not the caller", async () => {
  const file = join(await folder(), "file");
  await writeFile(file, "");
  // A file stands where the folder should be, so every write fails, and a bigint makes
  // `JSON.stringify` throw as well.
  await expect(openLog(file, "main")("lost", { big: 1n })).resolves.toBeUndefined();
});
