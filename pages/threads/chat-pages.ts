import { useMemo } from "react";
import type { PresentedUi, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { chatOf } from "./model/session-tree.ts";
import { timestampMs } from "./model/timestamps.ts";
import { useThread, useThreadView } from "./thread.ts";
import { useThreads } from "./threads.ts";

/**
 * All pages that were presented in the chat around a session, the oldest first. Whoever made a version knows of it
 * first; the chat knows of everybody's, also for those who look at a page beside the log of a task.
 */
export function useChatPages(workspaceId: string, sessionId: string): readonly PresentedUi[] {
  const { threads } = useThreads(workspaceId);
  const { view } = useThread(workspaceId, chatOf(threads, sessionId)?.id ?? "", true);
  const own = useThreadView(workspaceId, sessionId, presentedUisOf);
  const chat = view?.presentedUis;
  return useMemo(() => {
    const known = new Set(own?.map((one) => one.sessionId));
    return [...(chat ?? []).filter((one) => !known.has(one.sessionId)), ...(own ?? [])].toSorted(
      (one, other) => timestampMs(one.presentedAt) - timestampMs(other.presentedAt),
    );
  }, [own, chat]);
}

function presentedUisOf({ presentedUis }: View): readonly PresentedUi[] {
  return presentedUis;
}
