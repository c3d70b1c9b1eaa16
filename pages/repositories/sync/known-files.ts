import type { InfiniteData, QueryClient } from "@tanstack/react-query";
import { NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { DirectoryPage } from "../directory.ts";
import { type FileEntry, rawEntryOf } from "../file-entry.ts";
import { filesReadOf } from "../files-read.ts";
import { parentPath } from "../path-names.ts";
import { entriesIn } from "../queries.ts";

export interface KeptRepository {
  readonly cache: QueryClient;
  readonly workspaceId: string;
  readonly repositoryId: string;
}

/** What the cache knows of a repository. */
export interface KnownFiles {
  readonly entries: readonly { readonly entry: FileEntry; readonly node: ZmfsNode }[];
  readonly byId: ReadonlyMap<string, ZmfsNode>;
  /** By the id of a folder, also of one that is known only by what lies in it. */
  readonly folderPaths: ReadonlyMap<string, string>;
  /** The listings, by the id of their folder, with how many pages each has. */
  readonly listings: ReadonlyMap<string, { readonly path: string; readonly pages: number }>;
}

export function gatherKnownFiles({ cache, repositoryId }: KeptRepository): KnownFiles {
  const listings = new Map<string, { readonly path: string; readonly pages: number }>();
  const entries = cache
    .getQueryCache()
    .findAll()
    // What was read last counts: older readings may name folders as they were called before.
    .toSorted((one, other) => one.state.dataUpdatedAt - other.state.dataUpdatedAt)
    .flatMap((query) => {
      const read = filesReadOf(query);
      if (read?.repositoryId !== repositoryId) return [];
      const { data } = query.state;
      const pages =
        read.as === "listing" ? ((data as InfiniteData<DirectoryPage> | undefined)?.pages ?? []) : [];
      if (pages[0]) listings.set(pages[0].node, { path: read.path, pages: pages.length });
      return entriesIn(data).map((entry) => ({ entry, node: rawEntryOf(entry)! }));
    });
  return {
    entries,
    byId: new Map(entries.map(({ node }) => [node.nodeId, node])),
    listings,
    folderPaths: new Map(
      entries.flatMap(({ entry: { path }, node }) => [
        ...(path === "/" ? [] : [[node.parentNodeId, parentPath(path)] as const]),
        ...(node.kind === NodeKind.DIRECTORY ? [[node.nodeId, path] as const] : []),
      ]),
    ),
  };
}

/** The one revision at which all listings on screen were read; empty when they differ. */
export function listingRevision({ cache, repositoryId }: KeptRepository): string {
  const revisions = new Set(
    cache
      .getQueryCache()
      .findAll({ type: "active" })
      .filter((query) => {
        const read = filesReadOf(query);
        return read?.as === "listing" && read.repositoryId === repositoryId;
      })
      .flatMap(({ state }) => {
        const pages = (state.data as InfiniteData<DirectoryPage> | undefined)?.pages ?? [];
        return pages.length > 0 ? pages.map(({ revision }) => revision) : [""];
      }),
  );
  return revisions.size === 1 ? [...revisions][0]! : "";
}
