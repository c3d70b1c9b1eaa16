/*
 * Puts a whole conversation together: the log, the input under it, and the toolbar for selected
 * text. The live thread comes first; scrolling, unfolding and sending build on it, and from them
 * follow the facts, the status, the rows and the asks. The log and the input share the list
 * element, the composer's ref and the draft key, so a reply or a quote that starts in the log ends
 * in the draft. With taskLog the full log of a task is drawn in the same frame, with the same
 * input.
 */
import { memo, useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { newestUnsentUiDraft } from "~/pages/agent-pages/agent-frame/ui-drafts.ts";
import { useWaitingOnComputer } from "~/pages/agent-work/blockers/long-computer-waits.ts";
import { usePlaySoundOnCue } from "~/pages/ui/sound.ts";
import type { ComposerHandle } from "../composer/composer.tsx";
import { useRepositoryId } from "../live/data/repository-scope.tsx";
import { useMentionCopy } from "../editor/mention-copy.ts";
import { FileSelectionArea } from "~/pages/agent-work/outcomes/file-selection-area.tsx";
import { useThread } from "../live/thread.ts";
import { useThreads } from "../live/threads.ts";
import { sessionsUnder } from "../live/model/session-tree.ts";
import { isAsked } from "../live/model/turns.ts";
import { SkillTooltip } from "../rows/skill-tooltip.tsx";
import { setQuotes, setReply } from "../live/sending/quotes.ts";
import { useSending } from "../live/sending/use-sending.ts";
import type { RenderCall } from "../tasks/task-log.tsx";
import { useUnfoldedTask } from "../tasks/use-unfolded-task.ts";
import { ConversationLoading } from "./conversation-loading.tsx";
import { EarlierMessages } from "./earlier-messages.tsx";
import { namedFiles } from "./named-files.ts";
import { RowContexts } from "./row-contexts.tsx";
import { SelectionToolbar } from "./selection-toolbar.tsx";
import { ThreadInput } from "./thread-input.tsx";
import { useLinkedAsk, useThreadAsks } from "./thread-asks.tsx";
import { threadStatus } from "./thread-status.ts";
import { ThreadTaskLog } from "./thread-task-log.tsx";
import "./thread.css";
import { useBuildingPage } from "./use-building-page.ts";
import { useNewAsks } from "./use-new-asks.ts";
import { useThreadFacts } from "./use-thread-facts.ts";
import { useThreadRows } from "./use-thread-rows.tsx";
import { useThreadScroll } from "./use-thread-scroll.ts";

/**
 * What statusOf makes of a thread, for an owner that shows the connection itself.
 */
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
  /** Shows the whole log of a task in place of a chat. */
  readonly taskLog?: boolean;
  /** Draws what a call of the log made. */
  readonly renderCall?: RenderCall;
}

/** A conversation: its messages, and the composer under them. */
export const ThreadView = memo(function ThreadView(props: ThreadViewProps) {
  const { workspaceId, draftKey, name, onStatus, unfolded = "", onUnfold, taskLog = false } = props;
  const sessionId = props.session.id;
  const thread = useThread(workspaceId, sessionId, props.session.main);
  const { view, entries, error, rejected, loaded, earlier } = thread;
  // The session from the stream takes over as soon as there is a view; until then the one from the
  // props serves, so the first draw has something to show.
  const session = view?.session ?? props.session;
  const { threads, loaded: hasThreads } = useThreads(workspaceId, sessionId);
  // Spread wherever it is used and never passed whole, so a new object on each render does not
  // count as a changed prop.
  const place = { workspaceId, sessionId, draftKey };
  // An error counts as shown too. Otherwise a thread that fails before its first content would
  // keep the loading rows, and the scroll would never be opened.
  const shown = thread.shown || error !== "";
  const scroll = useThreadScroll(sessionId, shown);
  // The unfolded task may lie further back than what is loaded. loadEarlier is withheld while a
  // load runs, after one has failed and when nothing older is left, so the same request is not
  // made twice at once or again after a failure. The scroll's hold goes along, as older rows grow
  // the log above what the person sees.
  const unfolding = useUnfoldedTask({
    taskId: unfolded,
    onUnfold,
    list: scroll.list,
    ready: shown && loaded && hasThreads,
    loadEarlier:
      earlier.more && !earlier.loading && !earlier.error ? () => earlier.load(scroll.hold) : undefined,
    stay: scroll.stay,
  });
  const repositoryId = useRepositoryId(workspaceId);
  const sending = useSending({
    ...place,
    unsentPage: (from) => {
      // Asked from this conversation itself, the pages of its tasks count as well; asked from a
      // task, just that task's own. With pages by chat c and task t, c gets both and t gets one.
      const pages = (view?.presentedUis ?? []).filter(
        (page) => from === sessionId || page.sessionId === from,
      );
      return newestUnsentUiDraft(repositoryId, new Set(pages.map(({ path }) => path)));
    },
    session,
    view,
    entries,
    threads,
    // The log goes to its end first, then the unfolded task is folded unless its turn has ended. A
    // task without a turn is folded too, since undefined is not "terminal".
    onSend: () => {
      scroll.follow();
      // What the person writes now goes to the chat, not to the task before their eyes.
      if (threads.some(({ id, turn }) => id === unfolded && turn?.state !== "terminal")) unfolding.unfold("");
    },
    onReply: unfolding.unfold,
  });
  // Memoised because the list feeds the waits, the named files, the rows, the asks and the page in
  // the making; namedFiles below is worked out again when its identity changes.
  const tree = useMemo(() => sessionsUnder(session, threads), [session, threads]);
  const waits = useWaitingOnComputer(tree);
  const named = useMemo(() => namedFiles(view, tree), [view, tree]);

  const status = statusOf(thread);
  // Tells the first status as well as later changes. A caller that passes a new function on each
  // render is told the same status again, so onStatus should be stable.
  useEffect(() => onStatus?.(status), [onStatus, status]);
  const isNeeded = isAsked(session.turn, view);
  // The cue is the turn's id, not a plain yes, so two turns that ask one after the other give two
  // different cues. It is undefined while nothing is asked.
  usePlaySoundOnCue("needs-you", isNeeded ? session.turn?.id : undefined, loaded);

  const facts = useThreadFacts(session, thread, name);
  // The thread is spread first, so the values named after it win where both have one.
  const text = threadStatus({
    ...thread,
    session,
    facts: facts.calls,
    sending: sending.sending,
    stopping: sending.stopping,
    waits: waits.has(sessionId),
    taskLog,
  });
  const root = useRef<HTMLDivElement>(null);
  const composer = useRef<ComposerHandle>(null);
  // Reads the ref when it is called and has no dependencies, so it stays the same function and can
  // go into other callbacks without changing them.
  const focusComposer = useCallback(() => composer.current?.focus(), []);
  const replyTo = useCallback(
    (taskId: string) => {
      // The reply is stored under the draft key, which the input also gets, and is set before the
      // focus moves there.
      setReply(draftKey, taskId);
      focusComposer();
    },
    [draftKey, focusComposer],
  );
  // The id of the task whose ask the person wants to see. Further down it is turned into the key
  // of that task's ask, which goes before an ask that a link names; if no ask matches, the link's
  // stands.
  const [answered, setAnswered] = useState("");
  const answer = useCallback((taskId: string) => {
    // An ask that was put away can be asked for again.
    setAnswered("");
    // React joins updates of one event, and setting the same id again changes nothing. Waiting a
    // frame turns t1 into an empty string and then t1 again, so the sheet sees a change of focus
    // on a second press.
    requestAnimationFrame(() => setAnswered(taskId));
  }, []);
  const rows = useThreadRows({
    workspaceId,
    session,
    thread,
    sending,
    facts,
    name,
    status: text,
    waits: waits.has(sessionId),
    shown,
    taskLog,
    tasks: {
      sessions: tree,
      unfolded: unfolding,
      onReply: replyTo,
      onAnswer: answer,
    },
  });
  // The view is held back until the thread is shown, so asks are not built from it over a log that
  // is still loading. When one is done the focus returns to the composer.
  const asks = useThreadAsks({
    workspaceId,
    session,
    view: shown ? view : undefined,
    tree,
    name,
    sawInput: thread.sawInput,
    waits,
    calls: facts.calls,
    tasks: facts.tasks,
    onDone: focusComposer,
  });
  useNewAsks(asks, props.onAsk);
  const linkedAsk = useLinkedAsk(view);
  useMentionCopy(scroll.list);
  const building = useBuildingPage(tree);
  return (
    <div ref={root} className="work-chat flex h-full min-h-0 flex-col">
      <SkillTooltip workspaceId={workspaceId} sessionId={sessionId} thread={root} />
      <RowContexts {...place} facts={facts} status={text} sending={sending}>
        <FileSelectionArea
          repositoryId={repositoryId}
          ref={scroll.list}
          role="log"
          aria-label="Messages"
          className="work-thread min-h-0 flex-1"
        >
          {shown && earlier.more && (
            <EarlierMessages earlier={earlier} onLoad={scroll.hold} onFocusLost={focusComposer} />
          )}
          {!shown && session.turn && <ConversationLoading />}
          {shown && taskLog && (
            <div className="work-section">
              <ThreadTaskLog
                {...place}
                {...{ session, thread, sending, name }}
                renderCall={props.renderCall}
                pages={facts.pages}
              />
            </div>
          )}
          {rows}
          <div ref={scroll.end} aria-hidden className="work-end" />
        </FileSelectionArea>
      </RowContexts>
      <ThreadInput
        {...place}
        session={session}
        thread={thread}
        sending={sending}
        hasStatus={onStatus !== undefined && !rejected}
        titleOf={(taskId) =>
          facts.tasks.latest.get(taskId)?.title || tree.find(({ id }) => id === taskId)?.title || "the task"
        }
        placeholder={taskLog ? "Message this task…" : "Create anything…"}
        named={named}
        asks={asks}
        building={building}
        linkedAsk={asks.find((ask) => ask.sessionId === answered)?.key ?? linkedAsk}
        list={scroll.list}
        area={scroll.input}
        composer={composer}
      />
      <SelectionToolbar
        list={scroll.list}
        onReply={(quote) => {
          // The updater works on the quotes kept at that moment and returns a new array, so
          // several selections add up in the order they were made.
          setQuotes(draftKey, (quotes) => [...quotes, quote]);
          composer.current?.focus();
        }}
      />
    </div>
  );
});

/**
 * The order counts. A rejected thread can carry an error too and must not look as if it were
 * reconnecting, and a loaded thread that then fails has to give "reconnecting", not "live".
 */
function statusOf({ error, rejected, loaded }: ReturnType<typeof useThread>): ConnectionStatus {
  if (rejected) return "unavailable";
  if (error) return "reconnecting";
  return loaded ? "live" : "connecting";
}
