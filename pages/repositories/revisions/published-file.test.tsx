/*
 * Checks against a test cloud that publishedFileQuery picks the version meant by a revision, a
 * time or the newest state, and that usePublishedFile gets over lost calls while it reports an
 * absent file as missing. The hooks of the second test share one query client, so a file that one
 * of them has read is there for the next.
 */
import { setTimeout as wait } from "node:timers/promises";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { fileClient } from "~/pages/api/clients/file.ts";
import "~/pages/api/testing/engine.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { listNodeHistory } from "../history.ts";
import { openFiles } from "../testing/open-files.ts";
import { writeTextFile } from "../write-text-file.ts";
import { newestOf, type PublishedAs } from "./published-as.ts";
import { publishedFileQuery, usePublishedFile } from "./published-file.ts";

const running = testCloud();

test("a file that was saved again since is read as it was shown, by its version or by the time", async () => {
  const source = await openFiles(running.origin);
  const { workspaceId, repoId: repositoryId } = source.repository;
  const path = "/Shown/note.md";
  for (const text of ["one", "second", "the third"]) {
    await writeTextFile(source, path, text);
    await wait(5);
  }
  const { revisions } = await listNodeHistory(source, path, "");
  // The history begins with the newest version, so the entry skipped here is the save of "the
  // third".
  const [, second, first] = revisions;
  const timeOf = ({ createdAtNs }: { readonly createdAtNs: bigint }) => Number(createdAtNs / 1_000_000n);
  const cache = new QueryClient();
  const lengthOf = async (change: Partial<PublishedAs>) => {
    const shown = { repositoryId, path, revisionId: "", publishedAt: 1, newest: false, ...change };
    return (await cache.fetchQuery(publishedFileQuery(workspaceId, shown)))?.sizeBytes;
  };

  expect(await lengthOf({ revisionId: first!.revisionId })).toBe("one".length);
  // Files are saved up to five seconds after they are said to be.
  expect(await lengthOf({ publishedAt: timeOf(second!) - 5000 })).toBe("second".length);
  // 6000 ms back and 5000 ms of grace end 1000 ms before the oldest version, so nothing matches
  // and the answer is null.
  expect(await lengthOf({ publishedAt: timeOf(first!) - 6000 })).toBeUndefined();
  expect(await lengthOf({ newest: true })).toBe("the third".length);
});

test("a call that was lost is asked for again; only a file that isn't there is missing", async () => {
  const source = await openFiles(running.origin);
  const { workspaceId, repoId } = source.repository;
  await writeTextFile(source, "/Shown/note.md", "one");
  const lost = new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError("Failed to fetch"));
  // Only the first two calls are rejected; from the third on, the spy passes them to the real
  // method.
  const open = vi.spyOn(fileClient, "openRead").mockRejectedValueOnce(lost).mockRejectedValueOnce(lost);
  const cache = new QueryClient();
  const stateOf = (path: string) => {
    const wrapper = ({ children }: { readonly children: ReactNode }) => (
      <QueryClientProvider client={cache}>{children}</QueryClientProvider>
    );
    const hook = renderHook(() => usePublishedFile(workspaceId, newestOf(repoId, path)), { wrapper });
    // Gives a function instead of the state, so that each try of waitFor sees what the hook holds
    // by then.
    return () => hook.result.current.state;
  };
  const [shown, gone] = ["/Shown/note.md", "/Shown/gone.md"].map(stateOf);
  await vi.waitFor(() => expect([shown!(), gone!()]).toEqual(["ready", "missing"]));
  // As a message writes its path.
  expect(stateOf("Shown/note.md")()).toBe("ready");
  // Two rejected calls and the one that got through. The hook for the path without a slash adds
  // none, because its normalized path leads to the same key, whose answer is still fresh.
  expect(open).toHaveBeenCalledTimes(3);
});
