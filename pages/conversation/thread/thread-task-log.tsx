/*
 * Draws the log of one task and sets the pages that its agent presented among the calls. A call
 * with a card in pages becomes a page card, and other calls go to the caller's renderCall. Pages
 * of this session that no card tells of follow under the log, so none of them is lost. The draw
 * functions are memoised, so the log gets new ones just when their data has changed.
 */
import { Fragment, useCallback } from "react";
import type { Message, Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { PresentedPageCard } from "~/pages/agent-pages/panel/presented-page-card.tsx";
import type { useThread } from "../live/thread.ts";
import type { AgentPages } from "../live/log/agent-pages.ts";
import { lastReceipt } from "../live/log/delivery-receipt.ts";
import { isTurnBusy, waitingOnOf } from "../live/model/turns.ts";
import { UserMessage } from "../rows/user-message.tsx";
import type { useSending } from "../live/sending/use-sending.ts";
import { type RenderCall, TaskLog } from "../tasks/task-log.tsx";
import { workWaits } from "./waiting-texts.ts";

interface ThreadTaskLogProps {
  readonly workspaceId: string;
  readonly session: Session;
  readonly thread: ReturnType<typeof useThread>;
  readonly sending: ReturnType<typeof useSending>;
  /** The agent's name. */
  readonly name: string;
  readonly renderCall: RenderCall | undefined;
  readonly pages: AgentPages;
}

/** A task's log in place of a chat's messages. */
export function ThreadTaskLog(props: ThreadTaskLogProps) {
  const { workspaceId, session, thread, sending, name, renderCall, pages } = props;
  const { cards, presented } = pages;
  const drawPage = useCallback(
    (path: string) => (
      <PresentedPageCard workspaceId={workspaceId} sessionId={session.id} path={path} presented={presented} />
    ),
    [workspaceId, session.id, presented],
  );
  const drawCall = useCallback<RenderCall>(
    (callId) => {
      // A call without a card gives undefined here, and so does a missing renderCall; then this
      // function draws nothing of its own for the call.
      const path = cards.get(callId);
      return path === undefined ? renderCall?.(callId) : drawPage(path);
    },
    [cards, drawPage, renderCall],
  );
  // Filters and maps in one go, as an empty array adds nothing. With a.html of this session,
  // b.html of another and a.html again, own is a.html twice.
  const own = presented.flatMap((one) => (one.sessionId === session.id ? one.path : []));
  const told = new Set(cards.values());
  // The Set drops repeats, since the paths serve as React keys below: a.html twice becomes one
  // card, or none if a call already has its card.
  const untold = [...new Set(own)].filter((path) => !told.has(path));
  const { entries, streaming } = thread;
  // At most one message carries a receipt. Without one both names are undefined, and no message id
  // equals undefined.
  const { messageId, receipt } = lastReceipt(sending.unlogged, entries, streaming.length > 0) ?? {};
  // An empty string stands for no wait. The log counts as held for a wait that is not among
  // workWaits.
  const waitingOn = waitingOnOf(session);
  const renderSent = useCallback(
    (message: Message) => (
      <UserMessage
        requestId={message.messageId}
        text={message.text}
        attachments={message.attachments}
        annotations={message.annotations}
        ui={message.draft ? undefined : message.ui}
        receipt={message.messageId === messageId ? receipt : undefined}
      />
    ),
    [messageId, receipt],
  );
  return (
    <>
      <TaskLog
        workspaceId={workspaceId}
        taskId={session.id}
        entries={entries}
        name={name}
        liveTurn={isTurnBusy(session.turn) ? (session.turn?.id ?? "") : ""}
        held={waitingOn !== "" && !workWaits.has(waitingOn)}
        renderSent={renderSent}
        renderCall={drawCall}
      />
      {untold.map((path) => (
        <Fragment key={path}>{drawPage(path)}</Fragment>
      ))}
    </>
  );
}
