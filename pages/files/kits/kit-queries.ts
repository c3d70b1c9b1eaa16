/*
 * Defines the two reads behind a kit's page, its files and its manifest's text, and a way to start
 * both early. The page and the prefetch use the same definitions, so they meet in the same cache
 * entries. The listing walks the kit's folders page by page and reads subfolders at the same time.
 */
import { type QueryClient, queryOptions } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import {
  type DirectoryPage,
  firstDirectoryPage,
  listDirectoryPage,
  nextDirectoryPage,
} from "~/pages/repositories/directory.ts";
import { type FileEntry, rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { readsFiles } from "~/pages/repositories/files-read.ts";
import { kitManifestName } from "~/pages/repositories/kinds/kit-paths.ts";
import { joinPath } from "~/pages/repositories/path-names.ts";
import { readTextFile } from "~/pages/repositories/text-file.ts";

/**
 * Half a minute, in which a prefetched kit opens without being read again.
 */
const freshMs = 30_000;

export function kitFilesQuery(source: RepositorySource, path: string) {
  const { workspaceId, repoId } = source.repository;
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "path", path, `kit:${repoId}`),
    queryFn: ({ signal }) => listKitFiles(source, path, signal),
    meta: readsFiles(repoId, path, "content"),
    staleTime: freshMs,
    structuralSharing: false,
    retry: false,
  });
}

/** The text of the kit's manifest; null when it has none. */
export function kitManifestQuery(source: RepositorySource, kitPath: string) {
  const { workspaceId, repoId } = source.repository;
  const path = joinPath(kitPath, kitManifestName);
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "path", path, `text:${repoId}`),
    queryFn: ({ signal }) => readTextFile(source, path, signal),
    meta: readsFiles(repoId, path, "content"),
    staleTime: freshMs,
  });
}

/** Reads a kit that is about to be opened. */
export function prefetchKit(cache: QueryClient, source: RepositorySource, path: string): void {
  // Not awaited: prefetchQuery doesn't reject, and the page shows the error if its own read fails.
  void cache.prefetchQuery(kitFilesQuery(source, path));
  void cache.prefetchQuery(kitManifestQuery(source, path));
}

/** Every file of a kit. Kits that lie in it keep theirs. */
async function listKitFiles(
  source: RepositorySource,
  path: string,
  signal: AbortSignal,
  start = firstDirectoryPage,
): Promise<readonly FileEntry[]> {
  const found: FileEntry[] = [];
  const inside: Promise<readonly FileEntry[]>[] = [];
  let page: DirectoryPage | undefined;
  // Pages come one after another, since each tells where the next one starts.
  for (let at: typeof start | undefined = start; at; at = nextDirectoryPage(page)) {
    page = await listDirectoryPage(source, path, at, false, signal);
    found.push(...page.files.filter(({ directory }) => !directory));
    // A kit within this one is neither listed as a file nor entered.
    for (const folder of page.files.filter(({ directory, kit }) => directory && !kit)) {
      const cursor = { token: "", node: rawEntryOf(folder)!.nodeId };
      const files = listKitFiles(source, folder.path, signal, cursor);
      // It may fail while more of this folder is being read; the failure is met below.
      files.catch(() => undefined);
      // Collected without waiting, so subfolders load while further pages of this folder are read.
      inside.push(files);
    }
  }
  // One failed subfolder fails the whole listing, so a part of a kit is never taken for all of it.
  // Files of this folder come before those of its subfolders.
  return [found, ...(await Promise.all(inside))].flat();
}
