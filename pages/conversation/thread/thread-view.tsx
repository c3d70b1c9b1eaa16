import { memo, type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { ComposerHandle } from "../composer/composer.tsx";
import { useThread } from "../live/thread.ts";
import { useThreads } from "../live/threads.ts";
import { collectCallFacts } from "../log/call-facts.ts";
import { thoughtSpans } from "../log/thought-spans.ts";
import { turnBlocks } from "../log/turn-blocks.ts";
import { isTurnActive, isTurnBusy } from "../model/turns.ts";
import {
  CallFactsContext,
  FoldStatusContext,
  QuietCallsContext,
  ThoughtsContext,
  ToggleThoughtsContext,
} from "../rows/contexts.ts";
import { MessageFilesContext } from "../rows/message-files-context.ts";
import { useSharing } from "../rows/shared-value.ts";
import { keepText } from "../sending/composer-texts.ts";
import { KeepDraftContext, QueuedChangeContext } from "../sending/contexts.ts";
import { setQuotes } from "../sending/quotes.ts";
import { useSending } from "../sending/use-sending.ts";
import { ConversationLoading } from "./conversation-loading.tsx";
import { EarlierMessages } from "./earlier-messages.tsx";
import { threadStatus } from "./thread-status.ts";
import { SelectionToolbar } from "./selection-toolbar.tsx";
import { ThreadInput } from "./thread-input.tsx";
import "./thread.css";
import { useThreadScroll } from "./use-thread-scroll.ts";
import { useThreadRows } from "./use-thread-rows.tsx";

export type ConnectionStatus = "connecting" | "live" | "reconnecting" | "unavailable";

interface ThreadViewProps {
  readonly workspaceId: string;
  readonly session: Session;
  /** Under which what the person writes here is kept. */
  readonly draftKey: string;
  /** The agent's name. */
  readonly name: string;
  readonly onStatus?: (status: ConnectionStatus) => void;
}

/** A conversation: its messages, and the composer under them. */
export const ThreadView = memo(function ThreadView(props: ThreadViewProps) {
  const { workspaceId, draftKey, name, onStatus } = props;
  const thread = useThread(workspaceId, props.session.id, props.session.main);
  const { view, entries, error, rejected } = thread;
  const session = view?.session ?? props.session;
  const { threads } = useThreads(workspaceId, session.id);
  const { turn } = session;
  const sending = useSending({
    workspaceId,
    sessionId: session.id,
    draftKey,
    session,
    view,
    entries,
    threads,
  });
  const shown = thread.shown || error !== "";
  const scroll = useThreadScroll(session.id, shown, entries);
  const composer = useRef<ComposerHandle>(null);

  const status: ConnectionStatus = rejected
    ? "unavailable"
    : error
      ? "reconnecting"
      : thread.loaded
        ? "live"
        : "connecting";
  useEffect(() => onStatus?.(status), [onStatus, status]);

  const isLive = isTurnActive(turn?.state);
  const facts = useMemo(() => collectCallFacts(entries, turn?.id, isLive), [entries, turn?.id, isLive]);
  const quiet = useMemo(() => new Set(facts.quiet ? facts.quiet.split(" ") : []), [facts.quiet]);
  const blocks = useMemo(() => turnBlocks(entries), [entries]);
  const thoughts = useMemo(
    () => thoughtSpans(entries, blocks.of, quiet, () => false),
    [entries, blocks, quiet],
  );
  const text = threadStatus({
    ...thread,
    session,
    facts,
    sending: sending.sending,
    stopping: sending.stopping,
  });
  const rows = useThreadRows({
    workspaceId,
    session,
    thread,
    sending,
    facts,
    blocks,
    thoughts,
    name,
    status: text,
    shown,
  });

  const lastBlock = blocks.of.get(entries.at(-1)?.seq ?? -1n) ?? "";
  const files = useMemo(() => ({ workspaceId }), [workspaceId]);
  return (
    <div className="work-chat flex h-full min-h-0 flex-col">
      <RowFacts
        facts={facts}
        quiet={quiet}
        thoughts={thoughts}
        live={isTurnBusy(turn) ? lastBlock : ""}
        status={text}
        change={(id, change) => sending.changeSubmission(id, change)}
        draftKey={draftKey}
      >
        <MessageFilesContext value={files}>
          <div ref={scroll.list} role="log" aria-label="Messages" className="work-thread min-h-0 flex-1">
            {shown && thread.earlier.more && (
              <EarlierMessages earlier={thread.earlier} onLoad={scroll.hold} />
            )}
            {!shown && turn && <ConversationLoading />}
            {rows}
            <div ref={scroll.end} aria-hidden className="work-end" />
          </div>
        </MessageFilesContext>
      </RowFacts>
      <ThreadInput
        workspaceId={workspaceId}
        session={session}
        draftKey={draftKey}
        thread={thread}
        sending={sending}
        hasStatus={onStatus !== undefined}
        titleOf={(taskId) => threads.find(({ id }) => id === taskId)?.title || "the task"}
        area={scroll.input}
        composer={composer}
      />
      <SelectionToolbar
        list={scroll.list}
        onReply={(quote) => {
          setQuotes(draftKey, (quotes) => [...quotes, quote]);
          composer.current?.focus();
        }}
      />
    </div>
  );
});

interface RowFactsProps {
  readonly facts: ReturnType<typeof collectCallFacts>;
  readonly quiet: ReadonlySet<string>;
  readonly thoughts: ReturnType<typeof thoughtSpans>;
  readonly live: string;
  readonly status: string;
  readonly change: ReturnType<typeof useSending>["changeSubmission"];
  readonly draftKey: string;
  readonly children: ReactNode;
}

/** What the rows know of their thread. */
function RowFacts({ facts, quiet, thoughts, live, status, change, draftKey, children }: RowFactsProps) {
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  const folds = useMemo(() => ({ thoughts, live, open }), [thoughts, live, open]);
  const toggle = useCallback(
    (block: string) =>
      setOpen((all) =>
        all.has(block) ? new Set([...all].filter((one) => one !== block)) : new Set([...all, block]),
      ),
    [],
  );
  const keep = useCallback((text: string) => keepText(draftKey, text), [draftKey]);
  return (
    <CallFactsContext value={useSharing(facts)}>
      <QuietCallsContext value={useSharing(quiet)}>
        <ThoughtsContext value={useSharing(folds)}>
          <ToggleThoughtsContext value={toggle}>
            <FoldStatusContext value={useSharing(status)}>
              <QueuedChangeContext value={change}>
                <KeepDraftContext value={keep}>{children}</KeepDraftContext>
              </QueuedChangeContext>
            </FoldStatusContext>
          </ToggleThoughtsContext>
        </ThoughtsContext>
      </QuietCallsContext>
    </CallFactsContext>
  );
}
