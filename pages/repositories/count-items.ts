/*
 * Counts what lies under a folder by walking the tree level by level, with up to eight folders
 * listed in parallel. A batch adds its entries to the count and its folders to the next level. The
 * walk ends when a level is empty or the limit is reached, so a huge tree isn't read to its end.
 */
import { NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import type { RepositorySource } from "./branches.ts";
import { resolveNode } from "./nodes.ts";
import { branchSelector } from "./selectors.ts";

/** Beyond this many, people are told no exact number. */
export const itemCountLimit = 10_000;
const foldersAtOnce = 8;
const countedAtOnce = 1000;

/** How many files and folders lie under a folder, hidden ones included; at least the limit when it is reached. */
export async function countItemsUnder(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
): Promise<number> {
  let count = 0;
  let level = [(await resolveNode(source, path, signal)).nodeId];
  while (level.length > 0) {
    const next: string[] = [];
    for (let at = 0; at < level.length; at += foldersAtOnce) {
      const folders = level.slice(at, at + foldersAtOnce);
      // The folders of a batch all get the same room, so the result can pass the limit: at 9,500,
      // eight full pages of 1,000 make 17,500.
      const room = itemCountLimit - count;
      const listed = await Promise.all(folders.map((folder) => childrenUpTo(source, folder, room, signal)));
      const entries = listed.flat();
      count += entries.length;
      if (count >= itemCountLimit) return count;
      next.push(...entries.filter(({ kind }) => kind === NodeKind.DIRECTORY).map(({ nodeId }) => nodeId));
    }
    level = next;
  }
  return count;
}

/**
 * Follows the pages until there are no more or enough was found. The last page is kept whole, so
 * more than the wanted number can come back.
 */
async function childrenUpTo(
  source: RepositorySource,
  directoryNodeId: string,
  most: number,
  signal?: AbortSignal,
): Promise<readonly ZmfsNode[]> {
  const { repository } = source;
  const selector = branchSelector(source);
  const found: ZmfsNode[] = [];
  let pageToken = "";
  do {
    const request = { repository, selector, directoryNodeId, pageSize: countedAtOnce, pageToken };
    const page = await fileClient.listDirectory(request, { signal });
    found.push(...page.entries);
    pageToken = page.nextPageToken;
  } while (pageToken && found.length < most);
  return found;
}
