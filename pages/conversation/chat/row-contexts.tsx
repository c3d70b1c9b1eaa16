import { type ContextType, type ReactNode, useCallback, useMemo, useState } from "react";
import { useSharing } from "~/pages/base/shared-value.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import {
  AskClausesContext,
  CallFactsContext,
  AgentPagesContext,
  FoldStatusContext,
  QuietCallsContext,
  TaskMarksContext,
  ThoughtsContext,
  ToggleThoughtsContext,
} from "~/pages/threads/log/contexts.ts";
import {
  DraftKeyContext,
  QueuedChangeContext,
  SuggestedRepliesContext,
} from "~/pages/threads/sending/contexts.ts";
import { MemoryChangeContext } from "../rows/memory-change-line.tsx";
import type { Chat } from "./use-chat.ts";

interface RowContextsProps {
  readonly chat: Chat;
  /** Lets go of the end of the chat. */
  readonly stay: () => void;
  readonly children: ReactNode;
}

/** Everything that the rows of a conversation know of it. */
export function RowContexts({ chat, stay, children }: RowContextsProps) {
  const { workspaceId, sessionId, draftKey, facts, foldStatus, sending } = chat;
  const { calls, quiet, thoughts, liveBlock, tasks, asks, pages } = facts;
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  // React looks through every row for the readers of a function that is new, so none here ever is.
  const latest = useLatest({ live: calls.live, sending });
  const toggle = useCallback(
    (block: string) => {
      // While the agent works, its newest step is worth seeing; afterwards, one reads from the first.
      if (!latest.current.live) stay();
      setOpen((all) => toggled(all, block));
    },
    [latest, stay],
  );
  const folds = useMemo(() => ({ thoughts, live: liveBlock, open }), [thoughts, liveBlock, open]);
  const place = useMemo(() => ({ workspaceId, sessionId }), [workspaceId, sessionId]);
  const changeQueued = useCallback<ContextType<typeof QueuedChangeContext>>(
    (id, change) => latest.current.sending.changeSubmission(id, change),
    [latest],
  );
  return (
    <CallFactsContext value={useSharing(calls)}>
      <QuietCallsContext value={useSharing(quiet)}>
        <ThoughtsContext value={useSharing(folds)}>
          <ToggleThoughtsContext value={toggle}>
            <FoldStatusContext value={useSharing(foldStatus)}>
              <TaskMarksContext value={useSharing(tasks.marks)}>
                <AskClausesContext value={useSharing(asks)}>
                  <MemoryChangeContext value={place}>
                    <QueuedChangeContext value={changeQueued}>
                      <DraftKeyContext value={draftKey}>
                        <SuggestedRepliesContext value={useSharing(sending.replyTo(calls.offer))}>
                          <AgentPagesContext value={useSharing(pages)}>{children}</AgentPagesContext>
                        </SuggestedRepliesContext>
                      </DraftKeyContext>
                    </QueuedChangeContext>
                  </MemoryChangeContext>
                </AskClausesContext>
              </TaskMarksContext>
            </FoldStatusContext>
          </ToggleThoughtsContext>
        </ThoughtsContext>
      </QuietCallsContext>
    </CallFactsContext>
  );
}

function toggled(all: ReadonlySet<string>, item: string): ReadonlySet<string> {
  return new Set(all.has(item) ? [...all].filter((one) => one !== item) : [...all, item]);
}
