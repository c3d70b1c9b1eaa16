import type { QueryClient } from "@tanstack/react-query";
import type { ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { Repository } from "~/pages/repositories/branches.ts";
import { rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { baseName, parentPath } from "~/pages/repositories/path-names.ts";
import { knownFileEntry } from "~/pages/repositories/queries.ts";
import { updateListings } from "~/pages/repositories/sync/update-listings.ts";

interface Change {
  readonly from: string;
  /** Absent for what was deleted. */
  readonly to?: string;
}

/** Shows in the listings what has just been done, however long it takes to read them again. */
export async function listAtOnce(
  cache: QueryClient,
  repository: Repository,
  changes: readonly Change[],
): Promise<void> {
  const { workspaceId, repoId: repositoryId } = repository;
  const nodeAt = (path: string) => rawEntryOf(knownFileEntry(cache, repository, path));
  const movedTo = (path: string, node: ZmfsNode, from: string): ZmfsNode | undefined => {
    const isRenamed = parentPath(path) === parentPath(from);
    const parentNodeId = isRenamed ? node.parentNodeId : nodeAt(parentPath(path))?.nodeId;
    // Without the folder's id it only leaves the old listing: the new one isn't on screen, or will be read anew.
    return parentNodeId === undefined ? undefined : { ...node, parentNodeId, name: baseName(path) };
  };
  const nodes = changes.flatMap(({ from, to }) => {
    const node = nodeAt(from);
    return node ? [[node.nodeId, to === undefined ? undefined : movedTo(to, node, from)] as const] : [];
  });
  await updateListings({ cache, workspaceId, repositoryId }, new Map(nodes), new Set());
}
