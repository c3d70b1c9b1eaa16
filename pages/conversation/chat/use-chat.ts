import { useMemo } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import {
  markUiDraftSent,
  markUiDraftUnsent,
  newestUnsentUiDraft,
} from "~/pages/agent-pages/agent-frame/ui-drafts.ts";
import { useWaitingOnComputer } from "~/pages/agent-work/blockers/long-computer-waits.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { lastReceipt } from "~/pages/threads/log/delivery-receipt.ts";
import { sessionsUnder } from "~/pages/threads/model/session-tree.ts";
import type { SendingPlace } from "~/pages/threads/sending/message-content.ts";
import { type Sending, useSending } from "~/pages/threads/sending/use-sending.ts";
import { type Thread, useThread } from "~/pages/threads/thread.ts";
import { useThreads } from "~/pages/threads/threads.ts";
import { threadStatus } from "./thread-status.ts";
import { type ThreadFacts, useThreadFacts } from "./use-thread-facts.ts";

/** All that is known of a conversation, and no element of the page. */
export interface Chat extends SendingPlace {
  /** The agent's name. */
  readonly name: string;
  /** The newest copy, with its turn. */
  readonly session: Session;
  /** The session and its tasks. */
  readonly tree: readonly Session[];
  /** All tasks that there are, are among them. */
  readonly hasTree: boolean;
  readonly thread: Thread;
  readonly facts: ThreadFacts;
  readonly sending: Sending;
  readonly receipt: ReturnType<typeof lastReceipt>;
  /** The sessions that have waited long for a computer. */
  readonly waits: ReadonlySet<string>;
  /** What goes on, in words: at the end of the chat, or in the fold of the steps that the agent is at. */
  readonly status: string;
  readonly foldStatus: string;
  /** There is something to draw: messages, or why there are none. */
  readonly shown: boolean;
  /** It is a task's log in place of a chat. */
  readonly taskLog: boolean;
}

interface OpenedChat extends Pick<Chat, "workspaceId" | "draftKey" | "name" | "session" | "taskLog"> {
  /** Right before a message goes to the chat. */
  readonly onSend: () => void;
  /** Right after a message went off to a task. */
  readonly onReply: (taskId: string) => void;
}

export function useChat(opened: OpenedChat): Chat {
  const { workspaceId, draftKey, name, taskLog, onSend, onReply } = opened;
  const { id: sessionId, main } = opened.session;
  const place = { workspaceId, sessionId, draftKey };
  const thread = useThread(workspaceId, sessionId, main);
  const { view, entries, loaded, earlier } = thread;
  const session = view?.session ?? opened.session;
  const { threads, loaded: hasTree } = useThreads(workspaceId, sessionId);
  const tree = useMemo(() => sessionsUnder(session, threads), [session, threads]);
  const repositoryId = useRepositoryId(workspaceId);
  const sending = useSending({
    ...place,
    unsentPage: (from) => {
      const pages = (view?.presentedUis ?? []).filter(
        (page) => from === sessionId || page.sessionId === from,
      );
      return newestUnsentUiDraft(repositoryId, new Set(pages.map(({ path }) => path)));
    },
    takeBackPage: (ui, value) => markUiDraftUnsent(repositoryId, ui, value),
    pageSent: ({ key, at }) => markUiDraftSent(key, at),
    session,
    view,
    entries,
    loaded,
    earlier,
    streamError: thread.error,
    threads,
    onSend,
    onReply,
  });
  const waits = useWaitingOnComputer(tree);
  const facts = useThreadFacts({ ...thread, session, name, taskLog });
  const activity = threadStatus({
    ...thread,
    session,
    facts: facts.calls,
    sending: sending.sending,
    stopping: sending.stopping,
    waits: waits.has(sessionId),
    taskLog,
  });
  // The fold may be far up. What holds the agent up, or stops it, has to be in sight.
  const isAtWork = facts.calls.live && !sending.stopping;
  const isFolded = isAtWork && facts.thoughts.has(facts.liveBlock);
  return {
    ...place,
    name,
    session,
    tree,
    hasTree,
    thread,
    facts,
    sending,
    receipt: lastReceipt(sending.unlogged, entries, thread.streaming.length > 0),
    waits,
    status: isFolded ? "" : activity,
    foldStatus: isFolded ? activity : "",
    shown: thread.shown || thread.error !== "",
    taskLog,
  };
}
