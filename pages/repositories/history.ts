/*
 * Fetches one page of a file's revisions, starting from the path it has now. The path is resolved
 * to a node id first, and the history is then asked for by that id on the source's branch. Handing
 * a page's token back in gets the page after it.
 */
import type { HistoryRevision } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { versionClient } from "~/pages/api/clients/version.ts";
import type { RepositorySource } from "./branches.ts";
import { resolveNode } from "./nodes.ts";
import { branchSelector } from "./selectors.ts";

interface HistoryPage {
  /** The newest first. */
  readonly revisions: readonly HistoryRevision[];
  /** The file's id at each of them. */
  readonly revisionNodeIds: readonly string[];
  /** Empty on the last page. */
  readonly nextPageToken: string;
}

const pageSize = 20;

export async function listNodeHistory(
  source: RepositorySource,
  path: string,
  pageToken: string,
  signal?: AbortSignal,
): Promise<HistoryPage> {
  const { nodeId } = await resolveNode(source, path, signal);
  const request = {
    repository: source.repository,
    selector: branchSelector(source),
    pageSize,
    pageToken,
    nodeId,
  };
  const { revisions, revisionNodeIds, nextPageToken } = await versionClient.listHistory(request, { signal });
  // Both lists run index for index. When the answer names no ids, the id that the path has now
  // stands in for each revision.
  return {
    revisions,
    revisionNodeIds: revisionNodeIds.length > 0 ? revisionNodeIds : revisions.map(() => nodeId),
    nextPageToken,
  };
}
