import { mediaUrl } from "~/pages/platform/media.ts";
import type { PublishedAs } from "~/pages/repositories/revisions/published-as.ts";
import type { WorkItem } from "~/pages/threads/work/work-items.ts";

/** Where a task's results lie. */
export interface ResultPlace {
  readonly workspaceId: string;
  /** The chat's, where a result doesn't name its own. */
  readonly repositoryId: string;
  /** The task. */
  readonly sessionId: string;
}

/** A result's file as it was shown; as it is now where something else took its place, or where it is asked about. */
export function shownFileOf(
  { repositoryId }: Pick<ResultPlace, "repositoryId">,
  result: WorkItem,
): PublishedAs {
  const { path, revisionId = "", publishedAt, asked = false, replaced = false } = result;
  return {
    repositoryId: result.repositoryId || repositoryId,
    path,
    revisionId,
    publishedAt,
    newest: !revisionId && (asked || replaced),
  };
}

/** The picture that the service has of a result while its turn goes on; empty when there is none. */
export function previewUrlOf({ workspaceId, sessionId }: ResultPlace, { preview, key }: WorkItem): string {
  return preview ? mediaUrl(`/turn-previews/${workspaceId}/${sessionId}/${encodeURIComponent(key)}`) : "";
}
