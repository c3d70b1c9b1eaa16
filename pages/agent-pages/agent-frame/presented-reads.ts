import type { QueryClient } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { Repository } from "~/pages/repositories/branches.ts";

/** A state of the files in which somebody watches a motion piece. */
interface PresentedRevision {
  readonly repository: Repository;
  readonly revisionId: string;
}

const mostKept = 2;

/** The revisions that were read from last, the newest first. */
let used: readonly (readonly unknown[])[] = [];

/** What was read of a file at a revision before, if it is still there. */
export function presentedRead(
  cache: QueryClient,
  revision: PresentedRevision,
  path: string,
): Blob | undefined {
  return cache.getQueryData(keyOf(revision, path));
}

/**
 * What a revision holds never changes, so whoever goes back and forth between two versions reads each file once. Videos
 * would take too much room.
 */
export async function readPresented(
  cache: QueryClient,
  revision: PresentedRevision,
  path: string,
  read: () => Promise<Blob>,
): Promise<Blob> {
  const known = presentedRead(cache, revision, path);
  const file = known ?? (await read());
  if (file.type.startsWith("video/")) return file;
  if (!known) {
    const queryKey = keyOf(revision, path);
    cache.setQueryDefaults(queryKey.slice(0, 1), { gcTime: Infinity, structuralSharing: false });
    cache.setQueryData(queryKey, file);
  }
  const own = keyOf(revision);
  const all = [own, ...used.filter((one) => String(one) !== String(own))];
  for (const queryKey of all.slice(mostKept)) cache.removeQueries({ queryKey });
  used = all.slice(0, mostKept);
  return file;
}

function keyOf({ repository, revisionId }: PresentedRevision, ...path: readonly string[]) {
  return queryKeys.presentedRead(repository.workspaceId, repository.repoId, revisionId, ...path);
}
