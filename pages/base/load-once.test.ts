import { expect, test, vi } from "vitest";
import { loadOnce } from "./load-once.ts";

test("everybody gets the same load, unless it failed", async () => {
  const load = vi
    .fn<() => Promise<string>>()
    .mockRejectedValueOnce(new Error("lost"))
    .mockResolvedValue("here");
  const ask = loadOnce(load);
  await Promise.all([expect(ask()).rejects.toThrow("lost"), expect(ask()).rejects.toThrow("lost")]);
  expect(await Promise.all([ask(), ask()])).toEqual(["here", "here"]);
  expect(load).toHaveBeenCalledTimes(2);
});
