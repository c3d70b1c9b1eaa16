import { useCallback } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isMotionPiecePath } from "~/pages/base/piece-paths.ts";
import { isSamePage } from "../live/log/page-versions.ts";
import { useThreadView } from "../live/thread.ts";
import { pageTabKey, parseRepoPathKey } from "../live/tabs/home-search.ts";

interface ChatFiles {
  readonly workspaceId: string;
  readonly chatId: string;
  /** The Space's; absent for the person's own files. */
  readonly repositoryId: string | undefined;
  readonly openFile: (key: string) => void;
}

const none: readonly PresentedUi[] = [];

/** Opens files of a chat. A motion piece that was presented there opens to be watched, not as the text that it is. */
export function useOpenPiece({ workspaceId, chatId, repositoryId, openFile }: ChatFiles) {
  const presented = useThreadView(workspaceId, chatId, (view) => view.presentedUis) ?? none;
  return useCallback(
    (key: string): void => {
      const { space, path } = parseRepoPathKey(key);
      const piece =
        space === repositoryId && isMotionPiecePath(path)
          ? presented.findLast((one) => one.revisionId && isSamePage(one.path, path))
          : undefined;
      openFile(piece ? pageTabKey(piece.sessionId, piece.path) : key);
    },
    [presented, repositoryId, openFile],
  );
}
