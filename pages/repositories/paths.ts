/*
 * Looks up nodes by id and works out a path from them by climbing from parent to parent, with one
 * call for each level. Something that is gone gives `undefined`, while other failures are thrown.
 */
import { NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { selectorOf } from "./selectors.ts";

/**
 * Ends the climb if the parents never lead to a root.
 */
const deepestPath = 256;

/** Where a file or folder is now, however often it was moved; a folder's path ends in "/". */
export async function pathOfNode(
  source: RepositorySource,
  nodeId: string,
  signal?: AbortSignal,
): Promise<string | undefined> {
  const names: string[] = [];
  let isFolder = false;
  for (let next = nodeId; names.length <= deepestPath;) {
    const node = await statNode(source, next, signal);
    if (!node) return undefined;
    if (next === nodeId) isFolder = node.kind === NodeKind.DIRECTORY;
    // Only the root has no parent, and its name isn't added. A folder "x" in "Docs" gives
    // "/Docs/x/"; the root itself gives "/", without a second slash.
    if (!node.parentNodeId) return `/${names.join("/")}${isFolder && names.length ? "/" : ""}`;
    names.unshift(node.name);
    next = node.parentNodeId;
  }
  return undefined;
}

/** Gives nothing for what is gone. */
export async function statNode(
  source: RepositorySource,
  nodeId: string,
  signal?: AbortSignal,
  revisionId = "",
): Promise<ZmfsNode | undefined> {
  const { repository } = source;
  const selector = selectorOf(source, revisionId);
  try {
    return (await fileClient.stat({ repository, selector, nodeId }, { signal })).entry;
  } catch (error) {
    if (isNotFound(error)) return undefined;
    throw error;
  }
}
