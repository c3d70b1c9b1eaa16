import type { InfiniteData, QueryClient } from "@tanstack/react-query";
import { NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { versionClient } from "~/pages/api/clients/version.ts";
import type { DirectoryPage } from "../client/directory.ts";
import { type FileEntry, rawEntryOf } from "../client/file-entry.ts";
import { joinPath, parentPath } from "../client/path-names.ts";
import { cachedReadOf } from "./cached-reads.ts";

export type DiffClient = Pick<typeof versionClient, "diff">;

export interface SyncedPlace {
  readonly cache: QueryClient;
  readonly workspaceId: string;
  readonly repositoryId: string;
}

/** Paths whose reads are out of date. A set is absent when that can't be told. */
export interface TouchedReads {
  readonly folders?: ReadonlySet<string> | undefined;
  readonly files?: ReadonlySet<string> | undefined;
  /** Where folders were that are elsewhere now, or gone. */
  readonly left?: readonly string[];
}

interface Changes {
  /** Empty when all that is known are touched nodes. */
  readonly from: string;
  readonly to: string;
  readonly nodes: ReadonlySet<string>;
  /** Pictures may have got their blurred preview. */
  readonly media: boolean;
}

const changesAtOnce = 1000;
const mostPages = 4;
const mostWaitMs = 5000;

/** Finds out which of the cached listings and files some changes have touched. */
export async function findTouchedReads(
  place: SyncedPlace,
  changes: Changes,
  client: DiffClient,
): Promise<TouchedReads> {
  const known = gatherEntries(place);
  const found = new Set<string>();
  const folders = new Set<string>();
  const files = new Set<string>();
  for (const { entry, node } of known.entries) {
    const isTouched = changes.nodes.has(node.nodeId);
    if (isTouched) found.add(node.nodeId);
    if (!isTouched && !(changes.media && lacksThumbhash(entry))) continue;
    folders.add(node.parentNodeId);
    files.add(entry.path);
  }

  let areFilesKnown = known.complete;
  if (changes.from !== changes.to) {
    const diff = await readDiff(place, changes, client);
    if (!diff) return {};
    const left = diff.flatMap(({ before, after }) => (hasLeft(before, after) ? [before!] : []));
    if (left.length > 0)
      return {
        left: left.flatMap(({ parentNodeId, name }) => {
          const parent = pathOf(parentNodeId, known, new Map());
          return parent === undefined ? [] : [joinPath(parent, name)];
        }),
      };
    const placed = new Map<string, ZmfsNode>();
    for (const { nodeId, after } of diff) {
      found.add(nodeId);
      if (after?.kind === NodeKind.DIRECTORY) placed.set(nodeId, after);
    }
    for (const node of diff.flatMap(({ before, after }) => [before ?? [], after ?? []].flat())) {
      folders.add(node.parentNodeId);
      const parent = pathOf(node.parentNodeId, known, placed);
      if (parent === undefined) areFilesKnown = false;
      else files.add(joinPath(parent, node.name));
    }
  }

  const paths = [...folders].map((id) => known.entryPaths.get(id));
  const areFoldersKnown =
    known.complete &&
    [...changes.nodes].every((id) => found.has(id)) &&
    paths.every((path) => path !== undefined);
  return {
    folders: areFoldersKnown ? new Set(paths) : undefined,
    files: areFilesKnown ? files : undefined,
  };
}

/** The one revision at which all listings on screen were read; empty when they differ. */
export function listingRevision({ cache, workspaceId, repositoryId }: SyncedPlace): string {
  const revisions = new Set(
    cache
      .getQueryCache()
      .findAll({ type: "active" })
      .filter(({ queryKey }) => {
        const read = cachedReadOf(queryKey, workspaceId, repositoryId);
        return read?.kind === "listing" && read.own;
      })
      .flatMap(({ state }) => {
        const pages = (state.data as InfiniteData<DirectoryPage> | undefined)?.pages ?? [];
        return pages.length > 0 ? pages.map(({ revision }) => revision) : [""];
      }),
  );
  return revisions.size === 1 ? [...revisions][0]! : "";
}

interface KnownEntries {
  readonly entries: readonly { readonly entry: FileEntry; readonly node: ZmfsNode }[];
  /** By the id of what lies there. */
  readonly entryPaths: ReadonlyMap<string, string>;
  /** By the id of a folder, also of one that is known only by what lies in it. */
  readonly folderPaths: ReadonlyMap<string, string>;
  readonly complete: boolean;
}

function gatherEntries({ cache, workspaceId, repositoryId }: SyncedPlace): KnownEntries {
  const cached = cache
    .getQueryCache()
    .findAll()
    // What was read last counts: older readings may name folders as they were called before.
    .toSorted((one, other) => one.state.dataUpdatedAt - other.state.dataUpdatedAt)
    .flatMap(({ queryKey, state: { data } }): readonly FileEntry[] => {
      const read = cachedReadOf(queryKey, workspaceId, repositoryId);
      if (!data || !read || !("own" in read) || !read.own) return [];
      if (read.kind === "entry") return [data as FileEntry];
      // All that lies in a kit is read at once.
      if (read.kind === "file") return Array.isArray(data) ? (data as FileEntry[]) : [];
      return read.kind === "listing"
        ? (data as InfiniteData<DirectoryPage>).pages.flatMap(({ files }) => files)
        : [];
    });
  const entries = cached.flatMap((entry) => {
    const node = rawEntryOf(entry);
    return node ? [{ entry, node }] : [];
  });
  return {
    entries,
    entryPaths: new Map(entries.map(({ entry, node }) => [node.nodeId, entry.path])),
    folderPaths: new Map(
      entries.flatMap(({ entry: { path }, node }) => [
        ...(path === "/" ? [] : [[node.parentNodeId, parentPath(path)] as const]),
        ...(node.kind === NodeKind.DIRECTORY ? [[node.nodeId, path] as const] : []),
      ]),
    ),
    complete: entries.length === cached.length,
  };
}

function lacksThumbhash({ content }: FileEntry): boolean {
  return content !== undefined && /^(?:image|video)\//.test(content.mimeType) && !content.thumbhash;
}

/** Whether it is a folder that has gone elsewhere, or for good, with all that lies in it. */
function hasLeft(before: ZmfsNode | undefined, after: ZmfsNode | undefined): boolean {
  return (
    before?.kind === NodeKind.DIRECTORY &&
    (!after || after.parentNodeId !== before.parentNodeId || after.name !== before.name)
  );
}

/** Nothing when there are too many changes. */
async function readDiff(
  { workspaceId, repositoryId }: SyncedPlace,
  { from, to }: Changes,
  client: DiffClient,
) {
  const signal = AbortSignal.timeout(mostWaitMs);
  const changes = [];
  let pageToken = "";
  for (let page = 0; page < mostPages; page++) {
    const answer = await client.diff(
      {
        repository: { workspaceId, repoId: repositoryId },
        fromRevisionId: from,
        toRevisionId: to,
        pageSize: changesAtOnce,
        pageToken,
      },
      { signal },
    );
    changes.push(...answer.changes);
    pageToken = answer.nextPageToken;
    // Once a folder has left, everything is read again, whatever else has changed.
    if (!pageToken || answer.changes.some(({ before, after }) => hasLeft(before, after))) return changes;
  }
  return undefined;
}

function pathOf(id: string, known: KnownEntries, placed: ReadonlyMap<string, ZmfsNode>): string | undefined {
  const path = known.folderPaths.get(id);
  if (path !== undefined) return path;
  const folder = placed.get(id);
  const parent = folder && pathOf(folder.parentNodeId, known, placed);
  return parent === undefined ? undefined : joinPath(parent, folder!.name);
}
