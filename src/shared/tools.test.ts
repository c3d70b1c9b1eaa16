import { expect, test } from "vitest";
import { runTool } from "./tools.ts";

test("a tool's limit holds even when what it started lives on", async () => {
  await expect(runTool("/bin/sh", ["-c", "sleep 4 & wait"], { timeoutMs: 200 })).rejects.toThrow(
    "took longer",
  );
  expect(await runTool("/bin/echo", ["$(it stays text)"], { timeoutMs: 5000 })).toMatchObject({
    stdout: "$(it stays text)\n",
  });
}, 3000);
