import { queryOptions } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { msOf } from "~/pages/base/nanoseconds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { readsFiles } from "~/pages/repositories/files-read.ts";
import { listNodeHistory } from "~/pages/repositories/history.ts";
import type { PageHead } from "./versions.ts";

/** The newest state of a piece's page, whether the agent has presented it or not. */
export function pageHeadQuery(
  source: RepositorySource | undefined,
  workspaceId: string,
  path: string,
  lastRevision: string,
) {
  return queryOptions({
    queryKey: queryKeys.motionPage(workspaceId, path, lastRevision),
    enabled: source !== undefined,
    queryFn: ({ signal }) => readPageHead(source!, path, signal),
    meta: readsFiles(source?.repository.repoId, normalizeWorkspacePath(path), "content"),
  });
}

export async function readPageHead(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
): Promise<PageHead | null> {
  const { revisions } = await listNodeHistory(source, normalizeWorkspacePath(path), "", signal);
  const newest = revisions[0];
  return newest ? { revision: newest.revisionId, atMs: msOf(newest.createdAtNs) } : null;
}
