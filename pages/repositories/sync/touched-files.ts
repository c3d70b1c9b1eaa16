import { NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { NodeChange } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import type { versionClient } from "~/pages/api/clients/version.ts";
import { isPagedDocumentName } from "../document-kinds.ts";
import type { FileEntry } from "../file-entry.ts";
import type { MovedFile } from "../files-moved.ts";
import { isKitName } from "../kinds/kit-paths.ts";
import { type LookUp, mostLookedUp, movedFilesOf, placeChanges } from "./changed-paths.ts";
import { gatherKnownFiles, type KeptRepository, type KnownFiles } from "./known-files.ts";

export type DiffClient = Pick<typeof versionClient, "diff">;

/** By id, how files and folders are now. */
export type ChangedNodes = ReadonlyMap<string, ZmfsNode | "gone">;

/** What is cached and not true any more. */
export interface TouchedFiles {
  /** What the listings can take in without being read again. */
  readonly nodes: ChangedNodes;
  /** Folders that have to be listed anew. */
  readonly folders: ReadonlySet<string> | "all";
  readonly paths: ReadonlySet<string> | "all";
  readonly moved: readonly MovedFile[];
}

/** Nobody can tell, so everything is read again. */
export const unknownChanges: TouchedFiles = {
  nodes: new Map(),
  folders: "all",
  paths: "all",
  moved: [],
};

interface Changes {
  /** The same as `to` when no revision is new. */
  readonly from: string;
  readonly to: string;
  readonly nodes: ReadonlySet<string>;
  /** Pictures and documents may have got their blurred preview. */
  readonly media: boolean;
}

const changesAtOnce = 1000;
const mostPages = 4;
const mostWaitMs = 5000;
/** For what lies in no folder that is known here. */
const elsewhere = "";

/** Finds out what some changes have done to what is cached. */
export async function findTouchedFiles(
  repository: KeptRepository,
  changes: Changes,
  client: DiffClient,
  lookUp: LookUp,
): Promise<TouchedFiles> {
  const known = gatherKnownFiles(repository);
  const nodes = new Map<string, ZmfsNode | "gone">();
  const paths = new Set<string>();
  /** What the diff doesn't tell all of, by id, with the id of the folder that holds it. */
  const unsure = new Map<string, string>([...changes.nodes].map((id) => [id, elsewhere]));
  for (const { entry, node } of known.entries) {
    if (!changes.nodes.has(node.nodeId) && !(changes.media && lacksThumbhash(entry))) continue;
    unsure.set(node.nodeId, node.parentNodeId);
    paths.add(entry.path);
  }

  const { diff, isWhole } = await readDiff(repository, changes, client);
  for (const { nodeId, after } of diff) {
    // The diff doesn't say whether a file has conflicting versions, so what is known of that stays.
    const conflicted = known.byId.get(nodeId)?.conflicted ?? false;
    nodes.set(nodeId, after ? { ...after, conflicted } : "gone");
    if (!after) unsure.delete(nodeId);
    // Nor does it say what a kit is.
    else if (unsure.has(nodeId) || (after.kind === NodeKind.DIRECTORY && isKitName(after.name)))
      unsure.set(nodeId, after.parentNodeId);
    // The entry of a kit tells of the files in it: when one changes, the kit has to be read too.
    const kit = known.byId.get(after?.parentNodeId ?? "");
    if (kit?.kit) unsure.set(kit.nodeId, kit.parentNodeId);
  }
  const placed = await placeChanges(diff, known, lookUp);
  for (const path of placed.flatMap(({ from, to }) => [from, to])) if (path !== undefined) paths.add(path);
  return {
    nodes,
    folders: isWhole ? await lookUpUnsure(unsure, known, lookUp, nodes) : "all",
    paths: isWhole && placed.every(({ isKnown }) => isKnown) ? paths : "all",
    moved: movedFilesOf(placed),
  };
}

/** Asks for what is unsure one by one, where that takes no more calls than listing its folder. Gives the other folders. */
async function lookUpUnsure(
  unsure: ReadonlyMap<string, string>,
  { listings }: KnownFiles,
  lookUp: LookUp,
  nodes: Map<string, ZmfsNode | "gone">,
): Promise<TouchedFiles["folders"]> {
  const ids = [...unsure.keys()];
  const lost = ids.filter((id) => unsure.get(id) === elsewhere);
  if (lost.length > mostLookedUp) return "all";
  const anew = new Set<string>();
  const wanted = [...listings].flatMap(([folder, { path, pages }]) => {
    const inside = ids.filter((id) => unsure.get(id) === folder);
    if (inside.length <= pages) return inside;
    anew.add(path);
    return [];
  });
  await Promise.all([...lost, ...wanted].map(async (id) => nodes.set(id, (await lookUp(id)) ?? "gone")));
  return anew;
}

function lacksThumbhash({ name, content }: FileEntry): boolean {
  if (!content || content.thumbhash) return false;
  return /^(?:image|video)\//.test(content.mimeType) || isPagedDocumentName(name);
}

/** Tells whether that is all that has changed. */
async function readDiff(
  { workspaceId, repositoryId }: KeptRepository,
  { from, to }: Changes,
  client: DiffClient,
): Promise<{ readonly diff: readonly NodeChange[]; readonly isWhole: boolean }> {
  const diff: NodeChange[] = [];
  if (from === to) return { diff, isWhole: true };
  const signal = AbortSignal.timeout(mostWaitMs);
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
    diff.push(...answer.changes);
    pageToken = answer.nextPageToken;
    if (!pageToken) return { diff, isWhole: true };
  }
  return { diff, isWhole: false };
}
