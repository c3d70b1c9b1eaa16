import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { presentedRead, readPresented } from "./presented-reads.ts";

test("files of the last two revisions stay at hand, but for videos", async () => {
  vi.useFakeTimers();
  const cache = new QueryClient();
  const at = (revisionId: string) => ({ repository: { workspaceId: "w", repoId: "r" }, revisionId });
  const read = (revision: string, path: string, type = "image/png") =>
    readPresented(cache, at(revision), path, () => Promise.resolve(new Blob([path], { type })));
  const has = (revision: string, path = "a.png") => presentedRead(cache, at(revision), path) !== undefined;

  await read("1", "a.png");
  await read("1", "b.mp4", "video/mp4");
  await read("2", "a.png");
  vi.advanceTimersByTime(3_600_000);
  expect([has("1"), has("1", "b.mp4"), has("2")]).toEqual([true, false, true]);
  await read("1", "a.png");
  await read("3", "a.png");
  expect([has("1"), has("2"), has("3")]).toEqual([true, false, true]);
  vi.useRealTimers();
});
