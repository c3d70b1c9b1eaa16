import { readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { runTool } from "./tools.ts";

test("a tool's limit holds even when what it started lives on", async () => {
  const file = join(tmpdir(), `tools-test-${process.pid}`);
  const script = 'sleep 600 & echo $! > "$0"; wait';
  await expect(runTool("/bin/sh", ["-c", script, file], { timeoutMs: 3000 })).rejects.toThrow("took longer");
  process.kill(Number(readFileSync(file, "utf8")), "SIGKILL");
  rmSync(file);
  expect(await runTool("/bin/echo", ["$(it stays text)"], { timeoutMs: 60_000 })).toMatchObject({
    stdout: "$(it stays text)\n",
  });
});
