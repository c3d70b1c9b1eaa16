import {
  type ComponentType,
  type ReactNode,
  type Ref,
  type RefObject,
  useCallback,
  useEffect,
  useImperativeHandle,
  useRef,
} from "react";
import { FileSelectionArea } from "~/pages/agent-work/outcomes/file-selection-area.tsx";
import { useMentionCopy } from "~/pages/message-editor/mention-copy.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import type { RenderCall } from "../tasks/task-log.tsx";
import { useUnfoldedTask } from "../tasks/use-unfolded-task.ts";
import { ConversationLoading } from "./conversation-loading.tsx";
import { EarlierMessages } from "./earlier-messages.tsx";
import { RowContexts } from "./row-contexts.tsx";
import type { Chat } from "./use-chat.ts";
import { useThreadRows } from "./use-thread-rows.tsx";
import { useThreadScroll } from "./use-thread-scroll.ts";

export interface LogHandle {
  /** The person has written something to the chat: what comes now is for them. */
  readonly follow: () => void;
  readonly unfold: (taskId: string) => void;
}

/** What a task's log takes that stands in place of a chat's messages. */
export interface TaskLogProps {
  readonly chat: Chat;
  readonly renderCall: RenderCall | undefined;
  /** Runs right before earlier rows come in. */
  readonly onLoadEarlier: () => void;
}

interface ThreadLogProps {
  readonly chat: Chat;
  readonly ref: Ref<LogHandle>;
  readonly list: RefObject<HTMLDivElement | null>;
  /** What floats above the composer, whose place this is, may cover the end of the messages. */
  readonly input: RefObject<HTMLDivElement | null>;
  /** The task that shows its steps; empty for none. */
  readonly unfolded: string;
  readonly onUnfold: ((taskId: string) => void) | undefined;
  readonly onReplyTo: (taskId: string) => void;
  readonly onAnswer: (taskId: string) => void;
  /** Draws what a call of a task's log made. */
  readonly renderCall: RenderCall | undefined;
  readonly taskLog: ComponentType<TaskLogProps> | undefined;
  /** Stands under the messages. It is in here because its place is measured together with them. */
  readonly children: ReactNode;
}

/** The messages of a conversation, where the person left them, and its tasks among them. */
export function ThreadLog(props: ThreadLogProps) {
  const { chat, ref, list, input, unfolded, onUnfold, taskLog: TaskLog } = props;
  const { workspaceId, sessionId, session, tree, thread, shown } = chat;
  const { earlier } = thread;
  const scroll = useThreadScroll(sessionId, shown, { list, input });
  const { hold } = scroll;
  const hush = useLogVoice(list, shown && thread.loaded);
  const holdPlace = useCallback(() => {
    hold();
    hush();
  }, [hold, hush]);
  const unfolding = useUnfoldedTask({
    taskId: unfolded,
    onUnfold,
    list,
    ready: shown && thread.loaded && chat.hasTree,
    loadEarlier:
      earlier.more && !earlier.loading && !earlier.error ? () => earlier.load(holdPlace) : undefined,
    stay: scroll.stay,
  });
  useImperativeHandle(ref, () => ({
    follow() {
      scroll.follow();
      // The message went to the chat. Below an unfolded task that still runs, it would look as if it had gone there.
      if (tree.some(({ id, turn }) => id === unfolded && turn?.state !== "terminal")) unfolding.unfold("");
    },
    unfold: unfolding.unfold,
  }));
  const rows = useThreadRows(chat, {
    unfolded: unfolding,
    onReply: props.onReplyTo,
    onAnswer: props.onAnswer,
  });
  useMentionCopy(list);
  return (
    <>
      <RowContexts chat={chat} stay={scroll.stay}>
        <FileSelectionArea
          repositoryId={useRepositoryId(workspaceId)}
          ref={list}
          role="log"
          aria-label="Messages"
          aria-live="off"
          className="work-thread min-h-0 flex-1"
        >
          {shown && earlier.more && <EarlierMessages earlier={earlier} onLoad={holdPlace} />}
          {!shown && session.turn && <ConversationLoading />}
          {!thread.shown && thread.error && !thread.rejected && (
            <p role="status" className="text-base text-fg-tertiary">
              The messages couldn’t be loaded yet.
            </p>
          )}
          {shown && TaskLog && (
            <TaskLog chat={chat} renderCall={props.renderCall} onLoadEarlier={holdPlace} />
          )}
          {rows}
          <div ref={scroll.end} aria-hidden className="work-end" />
        </FileSelectionArea>
      </RowContexts>
      {props.children}
    </>
  );
}

const settleMs = 500;

/**
 * What comes into a log is read out, but for all that it opens with, and for earlier rows: right before those, the
 * function that this gives is to be called. The element is told itself, as a state would have every row looked at.
 */
function useLogVoice(list: RefObject<HTMLElement | null>, isReady: boolean): () => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const hush = useCallback(() => {
    const log = list.current!;
    clearTimeout(timer.current);
    log.setAttribute("aria-live", "off");
    timer.current = setTimeout(() => log.setAttribute("aria-live", "polite"), settleMs);
  }, [list]);
  useEffect(() => {
    if (!isReady) return undefined;
    hush();
    return () => clearTimeout(timer.current);
  }, [isReady, hush]);
  return hush;
}
