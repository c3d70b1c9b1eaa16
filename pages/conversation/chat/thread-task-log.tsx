/*
 * Draws a task's log and, below it, the pages the task presented that no call in the log has a
 * card for. The facts of the chat decide where a page goes: at its call when the call has a card,
 * otherwise in the section at the end. Both places draw through the same callback, so a page looks
 * alike in either. Sent messages get their receipt and their joined state here, before TaskLog
 * places them.
 */
import { Fragment, useCallback } from "react";
import type { Entry, Message } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { PresentedPageCard } from "~/pages/agent-pages/panel/presented-page-card.tsx";
import { useChatPages } from "~/pages/threads/chat-pages.ts";
import { isTurnBusy, isTurnHeld } from "~/pages/threads/model/turns.ts";
import { RowSection } from "../rows/row-section.tsx";
import { LoggedUserMessage } from "../rows/user-message.tsx";
import { type RenderCall, TaskLog } from "../tasks/task-log.tsx";
import type { EarlierRows } from "../tasks/use-drawn-sections.ts";
import { EarlierMessages } from "./earlier-messages.tsx";
import { leftRowId } from "./scroll-anchors.ts";
import type { TaskLogProps } from "./thread-log.tsx";

/** A task's log in place of a chat's messages. */
export function ThreadTaskLog({ chat, renderCall, onLoadEarlier }: TaskLogProps) {
  const { workspaceId, session, name, facts } = chat;
  const { cards } = facts.pages;
  // Pages presented by other sessions are dropped, so only this task's own can reach the end of
  // the log.
  const own = facts.pages.presented.flatMap((one) => (one.sessionId === session.id ? one.path : []));
  // Others in the chat may have made the same pages, before or since.
  const presented = useChatPages(workspaceId, own.length > 0 ? session.id : "");
  const drawPage = useCallback(
    (path: string) => (
      <PresentedPageCard
        workspaceId={workspaceId}
        sessionId={session.id}
        path={path}
        presented={presented}
        alone
      />
    ),
    [workspaceId, session.id, presented],
  );
  // A page card wins over the renderer handed in, which is asked only for calls without one.
  const drawCall = useCallback<RenderCall>(
    (callId) => {
      const path = cards.get(callId);
      return path === undefined ? renderCall?.(callId) : drawPage(path);
    },
    [cards, drawPage, renderCall],
  );
  const told = new Set(cards.values());
  // The set keeps a page presented twice from being drawn twice. With own pages a, b, b and a card
  // for a, only b is left.
  const untold = [...new Set(own)].filter((path) => !told.has(path));
  const { messageId, receipt } = chat.receipt ?? {};
  // Empty when no turn is busy, so a message of a finished turn isn't matched as joined.
  const liveTurn = isTurnBusy(session.turn) ? (session.turn?.id ?? "") : "";
  const { read } = facts.blocks;
  const isShared = session.spaceId !== "";
  // The receipt goes to the one message it names, and the others get none.
  const renderSent = useCallback(
    (message: Message, { seq, turnId }: Entry) => (
      <LoggedUserMessage
        message={message}
        receipt={message.messageId === messageId ? receipt : undefined}
        joined={turnId === liveTurn ? read.get(seq) : undefined}
        isShared={isShared}
      />
    ),
    [messageId, receipt, liveTurn, read, isShared],
  );
  const renderEarlier = useCallback(
    (earlier: EarlierRows) => <EarlierMessages earlier={earlier} onLoad={onLoadEarlier} />,
    [onLoadEarlier],
  );
  return (
    <>
      <TaskLog
        workspaceId={workspaceId}
        taskId={session.id}
        entries={chat.thread.entries}
        name={name}
        liveTurn={liveTurn}
        held={isTurnHeld(session.turn)}
        renderSent={renderSent}
        renderCall={drawCall}
        left={leftRowId(session.id)}
        renderEarlier={renderEarlier}
      />
      {untold.length > 0 && (
        <RowSection>
          {untold.map((path) => (
            <Fragment key={path}>{drawPage(path)}</Fragment>
          ))}
        </RowSection>
      )}
    </>
  );
}
