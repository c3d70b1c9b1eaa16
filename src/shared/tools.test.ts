/*
 * Starts real programs to check that `runTool` keeps its time limit and passes arguments on
 * without a shell.
 */
import { expect, test } from "vitest";
import { runTool } from "./tools.ts";

test("a tool's limit holds even when what it started lives on", async () => {
  // Killing the shell leaves `sleep` running, which still holds the output open.
  const waiting = runTool("/bin/sh", ["-c", "sleep 30 & wait"], { timeoutMs: 2000 });
  await expect(waiting).rejects.toThrow("took longer");
  expect(await runTool("/bin/echo", ["$(it stays text)"], { timeoutMs: 60_000 })).toMatchObject({
    stdout: "$(it stays text)\n",
  });
});
