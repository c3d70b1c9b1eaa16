/*
 * Saves one file three times in a test cloud and checks which version publishedFileQuery opens for
 * a revision, for a time and for the newest state. The texts are 3, 6 and 9 characters long, so
 * the size alone tells the versions apart.
 */
import { setTimeout as wait } from "node:timers/promises";
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import "~/pages/api/testing/engine.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { listNodeHistory } from "../history.ts";
import { openFiles } from "../testing/open-files.ts";
import { writeTextFile } from "../write-text-file.ts";
import type { PublishedAs } from "./published-as.ts";
import { publishedFileQuery } from "./published-file.ts";

const running = testCloud();

test("a file that was saved again since is read as it was shown, by its version or by the time", async () => {
  const source = await openFiles(running.origin);
  const { workspaceId, repoId: repositoryId } = source.repository;
  const path = "/Shown/note.md";
  for (const text of ["one", "second", "the third"]) {
    await writeTextFile(source, path, text);
    // Sets the saves apart in time, because timeOf cuts to whole milliseconds and versions within
    // the same one could not be told apart.
    await wait(5);
  }
  const { revisions } = await listNodeHistory(source, path, "");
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
  // With the usual grace of 5000 ms the limit still lies 1000 ms before the first save. The
  // history has entries but none old enough, so the query gives null.
  expect(await lengthOf({ publishedAt: timeOf(first!) - 6000 })).toBeUndefined();
  expect(await lengthOf({ newest: true })).toBe("the third".length);
});
