import { ComputerKind } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { ApprovalCardKind, type Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { chatOf, subtreeOf } from "~/pages/threads/model/session-tree.ts";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import { isTurnBusy } from "~/pages/threads/model/turns.ts";
import { useThread } from "~/pages/threads/thread.ts";
import { useThreads } from "~/pages/threads/threads.ts";

/** Who works on a piece: the session that presented it and its tasks, and what they wait for. */
export function usePieceSessions(workspaceId: string, presentingId: string) {
  const { threads, loaded, error } = useThreads(workspaceId);
  const sessions = subtreeOf(threads, presentingId);
  // What tasks ask the person is asked in the chat that began them.
  const chat = chatOf(threads, presentingId);
  const { view } = useThread(workspaceId, chat?.id ?? presentingId, true);
  const own = new Set(sessions.map(({ id }) => id));
  const approvals = (view?.approvals ?? []).filter(({ sessionId }) => own.has(sessionId));
  const installs = approvals.filter(({ card }) => card?.kind === ApprovalCardKind.SETUP);
  const busy = sessions.filter(({ turn }) => isTurnBusy(turn)).toSorted(byTurnTime);
  const isLoaded = loaded && sessions.some(({ id }) => id === presentingId);
  return {
    isLoaded,
    isBusy: busy.length > 0,
    /** Nobody works on it right now. While nothing is heard of the sessions, that isn't known. */
    isIdle: isLoaded && !error && busy.length === 0,
    /** The task that began to work last; empty when only the session itself works. */
    workingTaskId: busy.findLast(({ id }) => id !== presentingId)?.id ?? "",
    /** Where the agent works; empty when that isn't known. */
    computer: sessions.toSorted(byTurnTime).map(computerOf).findLast(Boolean) ?? "",
    needsInstall: installs.length > 0,
    /** The agent waits for the person's word on something else than installing what renders. */
    needsPerson: approvals.length > installs.length,
  };
}

export type PieceSessions = ReturnType<typeof usePieceSessions>;

/** As it reads within a sentence. */
function computerOf({ turn }: Session): string {
  const computer = turn?.computer;
  const isRemote = computer?.kind === (ComputerKind.REMOTE as number);
  return computer ? computer.name || (isRemote ? "a cloud computer" : "your computer") : "";
}

function byTurnTime(one: Session, other: Session): number {
  return timestampMs(one.turn?.createdAt) - timestampMs(other.turn?.createdAt);
}
