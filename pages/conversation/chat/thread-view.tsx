import { type ComponentType, memo, useCallback, useEffect, useRef, useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { RepositoryScope, useRepository } from "~/pages/threads/data/repository-scope.tsx";
import { isAsked } from "~/pages/threads/model/turns.ts";
import { keepUnsent } from "~/pages/threads/sending/kept-unsent.ts";
import type { Thread } from "~/pages/threads/thread.ts";
import { useLostFocus } from "~/pages/ui/focus/lost-focus.ts";
import { usePlaySoundOnCue } from "~/pages/ui/sound.ts";
import type { ComposerHandle } from "../composer/use-composer-focus.ts";
import { SkillTooltip } from "../rows/skill-tooltip.tsx";
import type { RenderCall } from "../tasks/task-log.tsx";
import { SelectionToolbar } from "./selection-toolbar.tsx";
import { ThreadInput } from "./thread-input.tsx";
import "./thread.css";
import { type LogHandle, type TaskLogProps, ThreadLog } from "./thread-log.tsx";
import { useChat } from "./use-chat.ts";

export type ConnectionStatus = "connecting" | "live" | "reconnecting" | "unavailable";

interface ThreadViewProps {
  readonly workspaceId: string;
  readonly session: Session;
  /** Under which what the person writes here is kept. */
  readonly draftKey: string;
  /** The agent's name. */
  readonly name: string;
  /** Who takes it tells the person when the connection is lost. */
  readonly onStatus?: (status: ConnectionStatus) => void;
  /** The task that shows its steps; empty for none. */
  readonly unfolded?: string | undefined;
  readonly onUnfold?: (taskId: string) => void;
  /** Something new waits for the person's answer. */
  readonly onAsk?: (() => void) | undefined;
  /** Shows the whole log of a task in place of a chat. Handed in, so that chats load without it. */
  readonly taskLog?: ComponentType<TaskLogProps> | undefined;
  /** Draws what a call of the log made. */
  readonly renderCall?: RenderCall;
}

/** A conversation: its messages, and the composer under them. */
export const ThreadView = memo(function ThreadView(props: ThreadViewProps) {
  const { draftKey, onStatus, unfolded = "", taskLog } = props;
  const root = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLDivElement>(null);
  const log = useRef<LogHandle>(null);
  const composer = useRef<ComposerHandle>(null);
  const chat = useChat({
    ...props,
    taskLog: taskLog !== undefined,
    onSend: () => log.current?.follow(),
    onReply: (taskId) => log.current?.unfold(taskId),
  });
  const { workspaceId, sessionId, session, thread } = chat;
  const status = statusOf(thread);
  useEffect(() => onStatus?.(status), [onStatus, status]);
  const isNeeded = isAsked(session.turn, thread.view);
  usePlaySoundOnCue("needs-you", isNeeded ? session.turn?.id : undefined, thread.loaded);

  const focusComposer = useCallback(() => composer.current?.focus(), []);
  useLostFocus(root, () => composer.current?.goOn());
  const replyTo = useCallback(
    (taskId: string) => {
      keepUnsent(draftKey, { type: "write", taskId });
      focusComposer();
    },
    [draftKey, focusComposer],
  );
  const [answered, setAnswered] = useState("");
  const answer = useCallback((taskId: string) => {
    // First to none: the same task may be pressed again after its question was put away, which is no change otherwise.
    setAnswered("");
    requestAnimationFrame(() => setAnswered(taskId));
  }, []);
  const repository = useRepository(workspaceId);
  return (
    <RepositoryScope repository={repository}>
      <div ref={root} className="work-chat flex h-full min-h-0 flex-col">
        <SkillTooltip workspaceId={workspaceId} sessionId={sessionId} thread={root} />
        <ThreadLog
          ref={log}
          chat={chat}
          list={list}
          input={input}
          unfolded={unfolded}
          onUnfold={props.onUnfold}
          onReplyTo={replyTo}
          onAnswer={answer}
          taskLog={taskLog}
          renderCall={props.renderCall}
        >
          <ThreadInput
            chat={chat}
            // The screen tells by itself that the connection is lost, but not that it is lost for good.
            hasStatus={onStatus !== undefined && !thread.rejected}
            answered={answered}
            onAsk={props.onAsk}
            list={list}
            area={input}
            composer={composer}
          />
        </ThreadLog>
        <SelectionToolbar
          list={list}
          onReply={(quote) => {
            keepUnsent(draftKey, { type: "quote", quote });
            focusComposer();
          }}
        />
      </div>
    </RepositoryScope>
  );
});

function statusOf({ error, rejected, loaded }: Thread): ConnectionStatus {
  if (rejected) return "unavailable";
  if (error) return "reconnecting";
  return loaded ? "live" : "connecting";
}
