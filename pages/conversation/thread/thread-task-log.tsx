import { useCallback } from "react";
import type { Message, Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { OpenResult } from "~/pages/agent-work/outcomes/output-kinds.ts";
import type { useThread } from "../live/thread.ts";
import { lastReceipt } from "../log/delivery-receipt.ts";
import { isTurnBusy, waitingOnOf } from "../model/turns.ts";
import { UserMessage } from "../rows/user-message.tsx";
import type { useSending } from "../sending/use-sending.ts";
import { type RenderCall, TaskLog } from "../tasks/task-log.tsx";
import { workWaits } from "./waiting-texts.ts";

interface ThreadTaskLogProps {
  readonly workspaceId: string;
  readonly session: Session;
  readonly thread: ReturnType<typeof useThread>;
  readonly sending: ReturnType<typeof useSending>;
  /** The agent's name. */
  readonly name: string;
  readonly onOpenResult: OpenResult | undefined;
  readonly renderCall: RenderCall | undefined;
}

/** A task's log in place of a chat's messages. */
export function ThreadTaskLog(props: ThreadTaskLogProps) {
  const { workspaceId, session, thread, sending, name, onOpenResult, renderCall } = props;
  const { entries, streaming } = thread;
  const { messageId, receipt } = lastReceipt(sending.unlogged, entries, streaming.length > 0) ?? {};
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
    <TaskLog
      workspaceId={workspaceId}
      taskId={session.id}
      entries={entries}
      name={name}
      liveTurn={isTurnBusy(session.turn) ? (session.turn?.id ?? "") : ""}
      held={waitingOn !== "" && !workWaits.has(waitingOn)}
      renderSent={renderSent}
      onOpenResult={onOpenResult}
      renderCall={renderCall}
    />
  );
}
