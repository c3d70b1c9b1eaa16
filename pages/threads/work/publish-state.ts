import type { PresentedFile, Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { WorkLog } from "./work-log.ts";

/** How far a result is on its way into the files, and what it was made from. */
export interface PublishState {
  /** What the service tells of how it came about. */
  readonly px?: PresentedFile;
  /** The entry at which the run began that made it. */
  readonly ran?: bigint | undefined;
  readonly repositoryId?: string;
  readonly revisionId?: string;
  readonly contentId?: string;
  readonly publishedAt: number;
  readonly uploading?: boolean;
  /** Small copies to show while the file itself is uploaded. */
  readonly stand?: { readonly video?: StandIn | undefined; readonly poster?: StandIn | undefined };
  /** Another file has taken its place since. */
  readonly replaced?: boolean;
}

interface StandIn {
  readonly path: string;
  readonly revisionId: string;
}

interface MadeFile {
  readonly kind: "image" | "draft";
  readonly turnId: string;
  readonly path: string;
  readonly publishedAt: number;
}

export function workItemPublishState(
  item: MadeFile,
  turn: Turn | undefined,
  /** What the item's turn showed the person. */
  presented: readonly PresentedFile[],
  works: WorkLog["works"],
): PublishState {
  const { kind, turnId, path, publishedAt } = item;
  if (kind === "draft") {
    const isSaved = turnId === turn?.id && turn.state === "terminal" && turn.filesRevisionId !== "";
    return { publishedAt, ...(isSaved && { revisionId: turn.filesRevisionId }) };
  }
  const file = presented.findLast((one) => normalizeWorkspacePath(one.path) === path);
  if (!file) return { publishedAt };
  const { relation, repositoryId, revisionId, contentId, published, uploading, replaced, preview } = file;
  const history = relation ? { px: file, ran: works.get(file.workId)?.place[0] } : {};
  if (published && revisionId)
    return {
      ...history,
      repositoryId,
      revisionId,
      contentId,
      publishedAt: publishedAt || 1,
      ...(replaced && { replaced }),
    };
  if (uploading)
    return {
      ...history,
      publishedAt: 0,
      uploading,
      stand: {
        video: standInOf(preview?.videoPath, preview?.videoRevisionId),
        poster: standInOf(preview?.posterPath, preview?.posterRevisionId),
      },
    };
  return { ...history, publishedAt, replaced };
}

function standInOf(path = "", revisionId = ""): StandIn | undefined {
  return path && revisionId ? { path: normalizeWorkspacePath(path), revisionId } : undefined;
}
