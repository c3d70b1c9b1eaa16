import type { InfiniteData, Query } from "@tanstack/react-query";
import type { DirectoryPage } from "../directory.ts";
import { type FilesRead, filesReadOf } from "../files-read.ts";
import { isUnder } from "../moved-paths.ts";
import type { KeptRepository } from "./known-files.ts";
import { changedPages } from "./listing-pages.ts";
import type { ChangedNodes, TouchedFiles } from "./touched-files.ts";

/** Those that a later change needn't ask for again: their next reading hasn't begun. */
const waiting = new WeakSet<Query>();

/**
 * Puts changes into the cached listings, and reads again what else they have touched. What isn't on screen is read once
 * it is; under a path that is no more, it is forgotten.
 */
export function updateReads(
  repository: KeptRepository,
  touched: TouchedFiles,
  /** Readings under way may hang on a connection that is no more, so they begin anew. */
  { restarts = false } = {},
): void {
  const { cache, repositoryId } = repository;
  for (const query of cache.getQueryCache().findAll()) {
    const read = filesReadOf(query);
    if (read?.repositoryId !== repositoryId) continue;
    const isStale = isTouched(read, touched);
    if (!query.isActive() && touched.moved.some(({ from }) => isUnder(read.path, from)))
      cache.getQueryCache().remove(query);
    else if (read.as === "listing")
      void (isStale ? readAgain(repository, query, restarts) : untilIdle(query)).then(() =>
        updateListing(repository, query, touched.nodes, { ...read, isNew: isStale }),
      );
    else if (isStale) void readAgain(repository, query, restarts);
  }
}

function isTouched(read: FilesRead, { folders, paths, moved }: TouchedFiles): boolean {
  if (moved.some(({ from, to }) => isUnder(read.path, from) || (to !== undefined && isUnder(read.path, to))))
    return true;
  switch (read.as) {
    case "listing":
      return folders === "all" || folders.has(read.path);
    case "entry":
      return folders === "all";
    case "content":
      return paths === "all" || [...paths].some((path) => isUnder(path, read.path));
    default:
      return read.as satisfies never;
  }
}

/** A reading that is under way ends first, or none would ever end where changes come faster than answers. */
async function readAgain({ cache }: KeptRepository, query: Query, restarts: boolean): Promise<void> {
  if (!restarts) {
    if (waiting.has(query)) return;
    waiting.add(query);
    await untilIdle(query);
    waiting.delete(query);
  }
  await cache.invalidateQueries({ predicate: (one) => one === query });
}

async function untilIdle(query: Query): Promise<void> {
  while (query.state.fetchStatus === "fetching" && query.promise) await query.promise.catch(() => undefined);
}

function updateListing(
  { cache, workspaceId }: KeptRepository,
  query: Query,
  nodes: ChangedNodes,
  listing: FilesRead & { readonly isNew: boolean },
): void {
  const data = query.state.data as InfiniteData<DirectoryPage> | undefined;
  if (!data || nodes.size === 0) return;
  const pages = changedPages(data.pages, nodes, { ...listing, workspaceId });
  if (pages === data.pages) return;
  // It isn't any newer for that: what else it holds was read when it was.
  cache.setQueryData(query.queryKey, { ...data, pages }, { updatedAt: query.state.dataUpdatedAt });
}
