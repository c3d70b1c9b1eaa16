import { infiniteQueryOptions, queryOptions, skipToken } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { Repository, RepositorySource } from "./branches.ts";
import type { FileEntry } from "./file-entry.ts";
import { countItemsUnder } from "./count-items.ts";
import { firstDirectoryPage, listDirectoryPage, nextDirectoryPage } from "./directory.ts";
import { fetchFileEntry } from "./nodes.ts";

// The last part of each key names the repository, so that a change in one reads nothing of another anew. An entry
// remembers what the service said of it, so answers replace each other whole and share nothing.

export function directoryEntryQuery(source: RepositorySource | undefined, path: string) {
  const { workspaceId, scope } = placeOf(source?.repository);
  return queryOptions({
    queryKey: queryKeys.directory(workspaceId, path, scope),
    queryFn: source ? ({ signal }) => fetchFileEntry(source, path, signal) : skipToken,
    structuralSharing: false,
    retry: false,
  });
}

export function directoryPagesQuery(source: RepositorySource, folder: FileEntry, hidden: boolean) {
  const { workspaceId, scope } = placeOf(source.repository);
  return infiniteQueryOptions({
    queryKey: queryKeys.files(workspaceId, folder.id, hidden, scope),
    queryFn: ({ pageParam, signal }) => listDirectoryPage(source, folder.path, pageParam, hidden, signal),
    initialPageParam: firstDirectoryPage,
    getNextPageParam: nextDirectoryPage,
    structuralSharing: false,
    retry: false,
  });
}

export function fileQueryKey(repository: Repository | undefined, path: string, revisionId = "") {
  const { workspaceId = "", repoId = "" } = repository ?? {};
  const at = revisionId && `@${revisionId}`;
  return queryKeys.files(workspaceId, "path", path, `file:${repoId}${at}`);
}

export function fileQuery(source: RepositorySource | undefined, path: string, revisionId = "") {
  return queryOptions({
    queryKey: fileQueryKey(source?.repository, path, revisionId),
    queryFn: source ? ({ signal }) => fetchFileEntry(source, path, signal, revisionId) : skipToken,
    structuralSharing: false,
  });
}

export function itemCountsQuery(source: RepositorySource | undefined, paths: readonly string[]) {
  const { workspaceId, scope } = placeOf(source?.repository);
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "sizes", paths.join("\n"), scope),
    queryFn:
      source && paths.length > 0
        ? ({ signal }) => Promise.all(paths.map((path) => countItemsUnder(source, path, signal)))
        : skipToken,
    retry: false,
  });
}

function placeOf({ workspaceId = "", repoId = "" }: Repository = {}) {
  return { workspaceId, scope: `zmfs:${repoId}` };
}
