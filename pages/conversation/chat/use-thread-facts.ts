import { useMemo } from "react";
import type { Session, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { type AgentPages, agentPagesOf } from "~/pages/threads/log/agent-pages.ts";
import { type CallFacts, collectCallFacts } from "~/pages/threads/log/call-facts.ts";
import { callLook } from "~/pages/threads/log/call-looks.ts";
import { buildTaskIndex, type TaskIndex } from "~/pages/threads/log/task-index.ts";
import { type ThoughtSpan, thoughtSpans } from "~/pages/threads/log/thought-spans.ts";
import { type TurnBlocks, turnBlocks } from "~/pages/threads/log/turn-blocks.ts";
import { isTurnBusy } from "~/pages/threads/model/turns.ts";
import type { Thread } from "~/pages/threads/thread.ts";
import { askClauses } from "./ask-clauses.ts";

export interface ThreadFacts {
  readonly calls: CallFacts;
  /** The calls whose failure the agent got over. */
  readonly quiet: ReadonlySet<string>;
  readonly blocks: TurnBlocks;
  /** By block: the steps that fold. In a task's log none do. */
  readonly thoughts: ReadonlyMap<string, ThoughtSpan>;
  readonly tasks: TaskIndex;
  /** By message: the questions and requests that ended under it. */
  readonly asks: ReturnType<typeof askClauses>;
  readonly pages: AgentPages;
  /** The block that the agent is working on; empty while it isn't, and before it has begun. */
  readonly liveBlock: string;
}

interface Told extends Pick<Thread, "entries" | "view" | "running"> {
  readonly session: Session;
  readonly name: string;
  readonly taskLog: boolean;
}

/** What a conversation's log tells, beyond its messages. */
export function useThreadFacts({ session, entries, view, running, name, taskLog }: Told): ThreadFacts {
  const { id = "", state = "", waitingOn = "" } = session.turn ?? {};
  const calls = useMemo(
    () => collectCallFacts(entries, { id, state, waitingOn }, running),
    [entries, id, state, waitingOn, running],
  );
  const quiet = useMemo(() => new Set(calls.quiet ? calls.quiet.split(" ") : []), [calls.quiet]);
  const blocks = useMemo(() => turnBlocks(entries), [entries]);
  const { closedUis, presentedUis } = view ?? noView;
  const pages = useMemo(
    () => agentPagesOf(entries, { closedUis, presentedUis }, session.id),
    [entries, closedUis, presentedUis, session.id],
  );
  const thoughts = useMemo(() => {
    if (taskLog) return noThoughts;
    const isDrawn = (callId: string) =>
      callLook(calls.logged.get(callId)).chat === "line" || pages.cards.has(callId);
    return thoughtSpans(entries, blocks.of, quiet, isDrawn);
  }, [taskLog, entries, blocks, quiet, calls.logged, pages.cards]);
  const tasks = useMemo(() => buildTaskIndex(entries), [entries]);
  const asks = useMemo(() => askClauses(view, session.id, entries, name), [view, session.id, entries, name]);
  const last = isTurnBusy({ state }) ? entries.findLast(({ turnId }) => turnId === id) : undefined;
  const liveBlock = (last && blocks.of.get(last.seq)) ?? "";
  return { calls, quiet, blocks, thoughts, tasks, asks, pages, liveBlock };
}

const noThoughts: ThreadFacts["thoughts"] = new Map();
const noView: Pick<View, "closedUis" | "presentedUis"> = { closedUis: [], presentedUis: [] };
