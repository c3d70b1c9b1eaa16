import {
  type InfiniteData,
  infiniteQueryOptions,
  type QueryClient,
  queryOptions,
  skipToken,
} from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { Repository, RepositorySource } from "./branches.ts";
import { countItemsUnder } from "./count-items.ts";
import { type DirectoryPage, firstDirectoryPage, listDirectoryPage, nextDirectoryPage } from "./directory.ts";
import { type FileEntry, placeholderFileEntry, rawEntryOf } from "./file-entry.ts";
import { fetchFileEntry } from "./nodes.ts";
import { isSkillFolderPath } from "./skill-paths.ts";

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
    queryFn: async ({ client, pageParam, signal }) => {
      const node = pageParam.node ?? (await readNodeId(client, source, folder.path));
      return listDirectoryPage(source, folder.path, { ...pageParam, node }, hidden, signal);
    },
    initialPageParam: firstDirectoryPage,
    getNextPageParam: nextDirectoryPage,
    structuralSharing: false,
    retry: false,
  });
}

/** Who opens a folder has just asked what lies at its path, or is asking at this moment: that answer does for both. */
async function readNodeId(cache: QueryClient, source: RepositorySource, path: string): Promise<string> {
  const query = directoryEntryQuery(source, path);
  const isAsking = cache.isFetching({ queryKey: query.queryKey, exact: true }) > 0;
  const entry = await cache.fetchQuery({ ...query, staleTime: isAsking ? 0 : Infinity });
  return rawEntryOf(entry)!.nodeId;
}

export function fileQueryKey(repository: Repository | undefined, path: string, revisionId = "") {
  const { workspaceId, repoId } = repository ?? {};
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

/** What lies at a path, by the newest read that is still right; a folder where nothing has read it. */
export function knownFileEntry(
  cache: QueryClient,
  { workspaceId, repoId }: Repository,
  path: string,
): FileEntry {
  const reads = cache
    .getQueryCache()
    .findAll({ queryKey: queryKeys.files(workspaceId) })
    .filter(({ queryKey }) => String(queryKey.at(-1)).split(":")[1] === repoId)
    .toSorted(
      ({ state: one }, { state: other }) =>
        // What the sync puts into a listing doesn't make the listing itself any newer.
        Number(one.isInvalidated) - Number(other.isInvalidated) || other.dataUpdatedAt - one.dataUpdatedAt,
    );
  for (const { state } of reads) {
    const found = entriesIn(state.data).find((entry) => entry.path === path);
    if (found) return found;
  }
  const { content: _, ...entry } = placeholderFileEntry(workspaceId, path);
  return { ...entry, directory: true, skill: isSkillFolderPath(path) };
}

/** Folders are read in pages, kits as a list, and files alone. */
function entriesIn(data: unknown): readonly FileEntry[] {
  if (Array.isArray(data)) return data as FileEntry[];
  if (typeof data !== "object" || data === null) return [];
  return "pages" in data
    ? (data as InfiniteData<DirectoryPage>).pages.flatMap(({ files }) => files)
    : [data as FileEntry];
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

function placeOf(repository: Repository | undefined) {
  return { workspaceId: repository?.workspaceId ?? "", scope: `zmfs:${repository?.repoId ?? ""}` };
}
