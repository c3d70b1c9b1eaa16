import type { InfiniteData, Query } from "@tanstack/react-query";
import type { ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { DirectoryPage } from "../directory.ts";
import { rawEntryOf, toFileEntry } from "../file-entry.ts";
import { joinPath } from "../path-names.ts";
import { cachedReadOf } from "./cached-reads.ts";
import type { ChangedNodes, SyncedPlace } from "./touched-reads.ts";

/**
 * Puts what has changed into the cached listings, which may be hundreds of pages long, without reading them again.
 * The folders in `anew` are being read anyway.
 */
export async function updateListings(
  place: SyncedPlace,
  nodes: ChangedNodes,
  anew: ReadonlySet<string>,
): Promise<void> {
  const { cache, workspaceId, repositoryId } = place;
  if (nodes.size === 0) return;
  await Promise.all(
    cache
      .getQueryCache()
      .findAll()
      .map(async (query) => {
        const read = cachedReadOf(query.queryKey, workspaceId, repositoryId);
        if (read?.kind !== "listing" || !read.own || anew.has(read.path)) return;
        await untilIdle(query);
        const data = query.state.data as InfiniteData<DirectoryPage> | undefined;
        if (!data) return;
        const showsHidden = query.queryKey[3] === true;
        const pages = updatedPages(data.pages, nodes, { workspaceId, path: read.path, showsHidden });
        const { dataUpdatedAt: updatedAt } = query.state;
        if (pages === data.pages) return;
        cache.setQueryData(query.queryKey, { ...data, pages }, { updatedAt });
      }),
  );
}

/** A page on its way is put behind those that were there when it was asked for, whatever has come in since. */
async function untilIdle(query: Query): Promise<void> {
  while (query.state.fetchStatus === "fetching" && query.promise) await query.promise.catch(() => undefined);
}

interface Listing {
  readonly workspaceId: string;
  readonly path: string;
  /** Names that begin with a dot are in it, too. */
  readonly showsHidden: boolean;
}

function updatedPages(
  pages: readonly DirectoryPage[],
  nodes: ChangedNodes,
  { workspaceId, path, showsHidden }: Listing,
): readonly DirectoryPage[] {
  const isHere = (node: ZmfsNode | undefined): node is ZmfsNode =>
    node?.parentNodeId === pages[0]?.node && (showsHidden || !node?.name.startsWith("."));
  const entryOf = (node: ZmfsNode) => toFileEntry(workspaceId, joinPath(path, node.name), node);
  const listed = new Set<string>();
  const updated = pages.map((page) => {
    const files = page.files.flatMap((file) => {
      const id = rawEntryOf(file)?.nodeId ?? "";
      if (!nodes.has(id)) return [file];
      listed.add(id);
      const node = nodes.get(id);
      return isHere(node) ? [entryOf(node)] : [];
    });
    return { ...page, files };
  });
  const added = [...nodes.values()].filter(isHere).filter(({ nodeId }) => !listed.has(nodeId));
  const last = updated.at(-1);
  if (!last || listed.size + added.length === 0) return pages;
  // Where it stands doesn't matter: whoever shows the files puts them in order.
  return [...updated.slice(0, -1), { ...last, files: [...last.files, ...added.map(entryOf)] }];
}
