/*
 * Checks that a write which runs out of space leaves the earlier secret readable and nothing
 * beside it. The mock replaces just `rename`, so the draft really is created and written before
 * ENOSPC is thrown.
 */
import { mkdtemp, readdir, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Code } from "@connectrpc/connect";
import { expect, test, vi } from "vitest";
import { readSecret, writeSecret } from "./secret-files.ts";

/**
 * Hoisted along with `vi.mock`, so the flag exists whenever the mocked `rename` reads it.
 */
const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock(import("node:fs/promises"), async (original) => {
  const files = await original();
  return {
    ...files,
    rename: async (from, to) => {
      if (disk.isFull) throw Object.assign(new Error("no space left"), { code: "ENOSPC" });
      await files.rename(from, to);
    },
  };
});

test("a full disk keeps the last secret whole, and the person is told why the next wasn’t kept", async () => {
  const folder = await mkdtemp(join(tmpdir(), "secrets-"));
  await writeSecret(folder, "one.json", { token: "first" });
  disk.isFull = true;
  await expect(writeSecret(folder, "one.json", { token: "second" })).rejects.toMatchObject({
    code: Code.ResourceExhausted,
    rawMessage: "This Mac is out of space. Make some room, then try again.",
  });
  expect(await readSecret(join(folder, "one.json"))).toEqual({ token: "first" });
  // The draft has a random name, so a forgotten one would show up here.
  expect(await readdir(folder)).toEqual(["one.json"]);
  await rm(folder, { recursive: true });
});
