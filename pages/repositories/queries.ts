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
import { type FileEntry, placeholderFileEntry, rawEntryOf, toFileEntry } from "./file-entry.ts";
import { filesReadOf, readsFiles } from "./files-read.ts";
import { fetchFileEntry } from "./nodes.ts";
import { joinPath } from "./path-names.ts";
import { statNode } from "./paths.ts";
import { isSkillFolderPath } from "./skill-paths.ts";

// An entry remembers what the service said of it, so answers replace each other whole and share nothing.

/** Asking about more than these would be too many calls. Of the others, what is known is kept up to date anyway. */
const mostAsked = 20;

export function directoryEntryQuery(source: RepositorySource | undefined, path: string) {
  const { workspaceId, scope } = placeOf(source?.repository);
  return queryOptions({
    queryKey: queryKeys.directory(workspaceId, path, scope),
    queryFn: source ? ({ signal }) => fetchFileEntry(source, path, signal) : skipToken,
    meta: readsFiles(source?.repository.repoId, path, "entry"),
    structuralSharing: false,
    retry: false,
  });
}

export function directoryPagesQuery(source: RepositorySource, folder: FileEntry, hidden: boolean) {
  const { workspaceId, scope } = placeOf(source.repository);
  const queryKey = queryKeys.files(workspaceId, folder.id, hidden, scope);
  return infiniteQueryOptions({
    queryKey,
    queryFn: async ({ client, pageParam, signal }) => {
      const node = pageParam.node ?? (await readNodeId(client, source, folder.path));
      const page = await listDirectoryPage(source, folder.path, { ...pageParam, node }, hidden, signal);
      const known = client.getQueryData<InfiniteData<DirectoryPage>>(queryKey)?.pages[0];
      return pageParam.token || !page.nextPageToken || !known?.ahead
        ? page
        : keepAhead(source, folder.path, page, known, signal);
    },
    meta: readsFiles(source.repository.repoId, folder.path, "listing", hidden),
    initialPageParam: firstDirectoryPage,
    getNextPageParam: nextDirectoryPage,
    structuralSharing: false,
    retry: false,
  });
}

/** What came in beyond the part that is read, such as a folder that was just created, goes on showing. */
async function keepAhead(
  source: RepositorySource,
  folder: string,
  page: DirectoryPage,
  { files, ahead = [] }: DirectoryPage,
  signal: AbortSignal,
): Promise<DirectoryPage> {
  const listed = new Set(page.files.map((file) => rawEntryOf(file)?.nodeId));
  const known = new Map(files.map((file) => [rawEntryOf(file)?.nodeId, rawEntryOf(file)]));
  const nodes = await Promise.all(
    ahead
      .filter((id) => !listed.has(id))
      .map(async (id, index) =>
        index < mostAsked ? statNode(source, id, signal).catch(() => known.get(id)) : known.get(id),
      ),
  );
  const here = nodes.flatMap((node) => (node?.parentNodeId === page.node ? [node] : []));
  const entries = here.map((node) =>
    toFileEntry(source.repository.workspaceId, joinPath(folder, node.name), node),
  );
  return { ...page, files: [...page.files, ...entries], ahead: here.map(({ nodeId }) => nodeId) };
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
    ...(!revisionId && { meta: readsFiles(source?.repository.repoId, path, "content") }),
    structuralSharing: false,
  });
}

/** Tells what lies at a path, by the newest read that is still right; a folder where nothing has read it. */
export function knownFileEntries(
  cache: QueryClient,
  { workspaceId, repoId }: Repository,
): (path: string) => FileEntry {
  const reads = cache
    .getQueryCache()
    .findAll({ queryKey: queryKeys.files(workspaceId) })
    .filter((query) => filesReadOf(query)?.repositoryId === repoId)
    .toSorted(
      ({ state: one }, { state: other }) =>
        // What the sync puts into a listing doesn't make the listing itself any newer.
        Number(one.isInvalidated) - Number(other.isInvalidated) || other.dataUpdatedAt - one.dataUpdatedAt,
    );
  const known = new Map<string, FileEntry>();
  for (const entry of reads.flatMap(({ state }) => entriesIn(state.data)))
    if (!known.has(entry.path)) known.set(entry.path, entry);
  return (path) => known.get(path) ?? unreadFolder(workspaceId, path);
}

/** The same for a single path. */
export function knownFileEntry(cache: QueryClient, repository: Repository, path: string): FileEntry {
  return knownFileEntries(cache, repository)(path);
}

function unreadFolder(workspaceId: string, path: string): FileEntry {
  const { content: _, ...entry } = placeholderFileEntry(workspaceId, path);
  return { ...entry, directory: true, skill: isSkillFolderPath(path) };
}

/** The entries in what a query has read: folders are read in pages, kits as a list, and files alone. */
export function entriesIn(data: unknown): readonly FileEntry[] {
  const isPaged = typeof data === "object" && data !== null && "pages" in data;
  const found = isPaged ? (data as InfiniteData<DirectoryPage>).pages.flatMap(({ files }) => files) : data;
  return [found].flat().filter((one): one is FileEntry => rawEntryOf(one as FileEntry) !== undefined);
}

export function itemCountsQuery(source: RepositorySource | undefined, paths: readonly string[]) {
  const { workspaceId, scope } = placeOf(source?.repository);
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "sizes", paths.join("\n"), scope),
    queryFn:
      source && paths.length > 0
        ? ({ signal }) => Promise.all(paths.map((path) => countItemsUnder(source, path, signal)))
        : skipToken,
    meta: readsFiles(source?.repository.repoId, "/", "content"),
    retry: false,
  });
}

function placeOf(repository: Repository | undefined) {
  return { workspaceId: repository?.workspaceId ?? "", scope: `zmfs:${repository?.repoId ?? ""}` };
}
