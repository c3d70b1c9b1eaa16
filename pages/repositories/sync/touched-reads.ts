import type { InfiniteData, QueryClient } from "@tanstack/react-query";
import { NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { versionClient } from "~/pages/api/clients/version.ts";
import type { DirectoryPage } from "../directory.ts";
import { type FileEntry, rawEntryOf } from "../file-entry.ts";
import { joinPath, parentPath } from "../path-names.ts";
import { cachedReadOf } from "./cached-reads.ts";

export type DiffClient = Pick<typeof versionClient, "diff">;

export interface SyncedPlace {
  readonly cache: QueryClient;
  readonly workspaceId: string;
  readonly repositoryId: string;
}

/** By id, how files and folders are now; nothing for one that is gone. */
export type ChangedNodes = ReadonlyMap<string, ZmfsNode | undefined>;

/** What the cached reads don't know yet. A set is absent when that can't be told. */
export interface TouchedReads {
  /** What the listings can take in without being read again. */
  readonly nodes?: ChangedNodes;
  /** Folders that have to be listed anew. */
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

/** Asks for a file or folder by its id. Gives nothing for one that is gone. */
export type LookUp = (nodeId: string) => Promise<ZmfsNode | undefined>;

const changesAtOnce = 1000;
const mostPages = 4;
const mostLookedUp = 20;
const mostWaitMs = 5000;

/** Finds out what some changes have done to the cached listings, and which of the files read by themselves they touched. */
export async function findTouchedReads(
  place: SyncedPlace,
  changes: Changes,
  client: DiffClient,
  lookUp: LookUp,
): Promise<TouchedReads> {
  const known = gatherEntries(place);
  const nodes = new Map<string, ZmfsNode | undefined>();
  const files = new Set<string>();
  /** What the diff doesn't tell all of, by id, with the id of the folder that holds it, where that is known. */
  const unsure = new Map<string, string | undefined>([...changes.nodes].map((id) => [id, undefined]));
  for (const { entry, node } of known.entries) {
    if (!changes.nodes.has(node.nodeId) && !(changes.media && lacksThumbhash(entry))) continue;
    unsure.set(node.nodeId, node.parentNodeId);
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
      // The diff doesn't say whether a file has conflicting versions, so what is known of that stays.
      const conflicted = known.byId.get(nodeId)?.conflicted ?? false;
      nodes.set(nodeId, after && { ...after, conflicted });
      if (!after) unsure.delete(nodeId);
      else if (unsure.has(nodeId)) unsure.set(nodeId, after.parentNodeId);
      // The entry of a kit tells of the files in it: when one changes, the kit has to be read too.
      const kit = known.byId.get(after?.parentNodeId ?? "");
      if (kit?.kit) unsure.set(kit.nodeId, kit.parentNodeId);
      if (after?.kind !== NodeKind.DIRECTORY) continue;
      placed.set(nodeId, after);
      unsure.set(nodeId, after.parentNodeId);
    }
    for (const node of diff.flatMap(({ before, after }) => [before ?? [], after ?? []].flat())) {
      const parent = pathOf(node.parentNodeId, known, placed);
      if (parent === undefined) areFilesKnown = false;
      else files.add(joinPath(parent, node.name));
    }
  }

  const folders = known.complete ? await lookUpUnsure(unsure, known, lookUp, nodes) : undefined;
  return { nodes, folders, files: areFilesKnown ? files : undefined };
}

/** Asks for what is unsure one by one, where that takes fewer calls than listing its folder. Gives the other folders. */
async function lookUpUnsure(
  unsure: ReadonlyMap<string, string | undefined>,
  { listings }: KnownEntries,
  lookUp: LookUp,
  nodes: Map<string, ZmfsNode | undefined>,
): Promise<ReadonlySet<string> | undefined> {
  const ids = [...unsure.keys()];
  const lost = ids.filter((id) => unsure.get(id) === undefined);
  if (lost.length > mostLookedUp) return undefined;
  const anew = new Set<string>();
  const wanted = [...listings].flatMap(([folder, { path, pages }]) => {
    const inside = ids.filter((id) => unsure.get(id) === folder);
    if (inside.length < pages) return inside;
    anew.add(path);
    return [];
  });
  await Promise.all([...lost, ...wanted].map(async (id) => nodes.set(id, await lookUp(id))));
  return anew;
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
  /** By the id of a folder, also of one that is known only by what lies in it. */
  readonly folderPaths: ReadonlyMap<string, string>;
  readonly byId: ReadonlyMap<string, ZmfsNode>;
  /** The listings, by the id of their folder, with how many pages each has. */
  readonly listings: ReadonlyMap<string, { readonly path: string; readonly pages: number }>;
  readonly complete: boolean;
}

function gatherEntries({ cache, workspaceId, repositoryId }: SyncedPlace): KnownEntries {
  const listings = new Map<string, { readonly path: string; readonly pages: number }>();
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
      const { pages } = data as InfiniteData<DirectoryPage>;
      const [first] = pages;
      if (first) listings.set(first.node, { path: read.path, pages: pages.length });
      return pages.flatMap(({ files }) => files);
    });
  const entries = cached.flatMap((entry) => {
    const node = rawEntryOf(entry);
    return node ? [{ entry, node }] : [];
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
