import { useMemo } from "react";
import type { Session, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agentPagesOf } from "~/pages/threads/log/agent-pages.ts";
import { collectCallFacts } from "~/pages/threads/log/call-facts.ts";
import { buildTaskIndex } from "~/pages/threads/log/task-index.ts";
import { thoughtSpans } from "~/pages/threads/log/thought-spans.ts";
import { turnBlocks } from "~/pages/threads/log/turn-blocks.ts";
import { isTurnActive, isTurnBusy } from "~/pages/threads/model/turns.ts";
import type { Thread } from "~/pages/threads/thread.ts";
import { askClauses } from "./ask-clauses.ts";

export type ThreadFacts = ReturnType<typeof useThreadFacts>;

/** What a conversation's log tells, beyond its messages. */
export function useThreadFacts(session: Session, { entries, view }: Thread, name: string) {
  const { turn } = session;
  const isLive = isTurnActive(turn?.state);
  const calls = useMemo(() => collectCallFacts(entries, turn?.id, isLive), [entries, turn?.id, isLive]);
  const quiet = useMemo(() => new Set(calls.quiet ? calls.quiet.split(" ") : []), [calls.quiet]);
  const blocks = useMemo(() => turnBlocks(entries), [entries]);
  const { closedUis, presentedUis } = view ?? noView;
  const pages = useMemo(
    () => agentPagesOf(entries, { closedUis, presentedUis }, session.id),
    [entries, closedUis, presentedUis, session.id],
  );
  const thoughts = useMemo(() => {
    const isDrawn = (id: string) => ownLines.has(calls.logged.get(id)?.shown.case) || pages.cards.has(id);
    return thoughtSpans(entries, blocks.of, quiet, isDrawn);
  }, [entries, blocks, quiet, calls.logged, pages.cards]);
  const tasks = useMemo(() => buildTaskIndex(entries), [entries]);
  const asks = useMemo(() => askClauses(view, session.id, entries, name), [view, session.id, entries, name]);
  const last = entries.at(-1);
  const lastBlock = last && blocks.of.get(last.seq);
  return {
    calls,
    quiet,
    blocks,
    thoughts,
    tasks,
    asks,
    pages,
    /** The block that the agent is working on; empty while it isn't. */
    liveBlock: isTurnBusy(turn) && lastBlock ? lastBlock : "",
  };
}

const noView: Pick<View, "closedUis" | "presentedUis"> = { closedUis: [], presentedUis: [] };

/** These calls leave a line of their own, which has no place among folded steps. */
const ownLines: ReadonlySet<string | undefined> = new Set(["memory", "space"]);
