import { NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { NodeChange } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import type { MovedFile } from "../files-moved.ts";
import { joinPath } from "../path-names.ts";
import type { KnownFiles } from "./known-files.ts";

/** Asks for a file or folder by its id. Gives nothing for one that is gone. */
export type LookUp = (nodeId: string) => Promise<ZmfsNode | undefined>;

interface PlacedChange {
  readonly change: NodeChange;
  /** Where it was, unless it is new; where it is, unless it is gone. */
  readonly from: string | undefined;
  readonly to: string | undefined;
  /** Both could be found out. */
  readonly isKnown: boolean;
}

/** More questions about single files would be too many calls. */
export const mostLookedUp = 20;

/** Finds the paths before and after the changes, also of what nobody has looked at here. */
export async function placeChanges(
  diff: readonly NodeChange[],
  known: KnownFiles,
  lookUp: LookUp,
): Promise<readonly PlacedChange[]> {
  const haveFoldersMoved = diff.some(({ before, after }) => isFolder(before) && isMoved(before, after));
  const knownPath = (id: string): string | undefined => {
    const path = known.folderPaths.get(id);
    return path === "/" || !haveFoldersMoved ? path : undefined;
  };
  const asked = new Map<string, Promise<ZmfsNode | undefined>>();
  const ask = (id: string): Promise<ZmfsNode | undefined> | undefined => {
    if (!asked.has(id) && asked.size < mostLookedUp) asked.set(id, lookUp(id));
    return asked.get(id);
  };
  const pathsAt = (side: "before" | "after") => {
    const changed = new Map(diff.map((change) => [change.nodeId, change[side]]));
    return pathFinder(knownPath, async (id) =>
      changed.has(id) ? changed.get(id) : (known.byId.get(id) ?? ask(id)),
    );
  };
  const [pathBefore, pathAfter] = [pathsAt("before"), pathsAt("after")];
  return Promise.all(
    diff.map(async (change) => {
      const { before, after } = change;
      const from = before && (await pathBefore(before));
      const to = after && (await pathAfter(after));
      const isKnown = (!before || from !== undefined) && (!after || to !== undefined);
      return { change, from, to, isKnown };
    }),
  );
}

/** Puts paths together from the folders above, and finds each folder once. */
function pathFinder(
  knownPath: (folderId: string) => string | undefined,
  nodeOf: LookUp,
): (node: ZmfsNode) => Promise<string | undefined> {
  const folders = new Map<string, Promise<string | undefined>>();
  const folderPath = async (id: string): Promise<string | undefined> => {
    const path = knownPath(id);
    if (path !== undefined) return path;
    const node = await nodeOf(id);
    return node && (node.parentNodeId ? pathOf(node) : "/");
  };
  const pathOf = async ({ parentNodeId, name }: ZmfsNode): Promise<string | undefined> => {
    if (!folders.has(parentNodeId)) folders.set(parentNodeId, folderPath(parentNodeId));
    const folder = await folders.get(parentNodeId);
    return folder === undefined ? undefined : joinPath(folder, name);
  };
  return pathOf;
}

/** Leaves out what has only gone along with the folder that it lies in. */
export function movedFilesOf(placed: readonly PlacedChange[]): readonly MovedFile[] {
  const gone = new Set(placed.flatMap(({ change: { nodeId, after } }) => (after ? [] : [nodeId])));
  return placed.flatMap(({ change: { nodeId, before, after }, from, to }) => {
    if (!before || from === undefined || !isMoved(before, after)) return [];
    if (after) return to === undefined ? [] : [{ nodeId, from, to }];
    return gone.has(before.parentNodeId) ? [] : [{ nodeId, from }];
  });
}

function isFolder(node: ZmfsNode | undefined): boolean {
  return node?.kind === NodeKind.DIRECTORY;
}

function isMoved(before: ZmfsNode | undefined, after: ZmfsNode | undefined): boolean {
  return before?.parentNodeId !== after?.parentNodeId || before?.name !== after?.name;
}
