import { useMutation, useQueryClient, type QueryClient } from "@tanstack/react-query";
import { use, useCallback, useEffect, useMemo } from "react";
import type { Entry, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { SharedStreams } from "~/pages/api/shared-streams.ts";
import { chatDraftKey, hasUnsent, taskDraftKey } from "./data/drafts.ts";
import { readLive, useLive, writeLive } from "./live-value.ts";
import { extendLog } from "./logged-messages.ts";
import { readingPlace } from "./reading-places.ts";
import { SessionClientContext } from "./session-client.ts";
import {
  earlierValue,
  emptyThread,
  entriesValue,
  liveStateValue,
  type StreamingText,
  type ThreadLiveState,
  type ToolInputDraft,
} from "./thread-state.ts";
import { threadStream } from "./thread-stream.ts";

/** Who is being written, without the text: that grows with every frame, and only its own row follows it. */
export type StreamingMessage = Pick<StreamingText, "turnId" | "messageId">;

/** Which call's arguments are being written, without the text. */
export type InputBeingWritten = Pick<
  ToolInputDraft,
  "turnId" | "messageId" | "callId" | "kind" | "lost" | "logged"
>;

/** A session that is followed: its log, what it holds now, and what is being written in it. */
export interface Thread extends Pick<
  ThreadLiveState,
  "view" | "sawInput" | "error" | "rejected" | "trying" | "loaded" | "shown"
> {
  readonly entries: readonly Entry[];
  readonly earlier: EarlierEntries;
  readonly streaming: readonly StreamingMessage[];
  readonly inputs: readonly InputBeingWritten[];
  /** The calls that have started and aren't answered. */
  readonly running: readonly { readonly callId: string }[];
  /** Asks for a new connection now. */
  readonly reconnect: () => void;
}

interface EarlierEntries {
  /** The service has entries before the first one here. */
  readonly more: boolean;
  readonly loading: boolean;
  /** Why they couldn't be loaded; empty when all is well. */
  readonly error: string;
  /** `hold` runs right before the log grows at its beginning, for the screen to keep its place. */
  readonly load: (hold: () => void) => void;
}

const earlierPageSize = 100;
/** For so long after its last view has left, a thread opens again as it was. */
const keptMs = 5 * 60_000;
const streams = new WeakMap<QueryClient, SharedStreams>();

/**
 * Follows one session while the view is there, which isn't drawn again for it. An empty id stands for none, as in the
 * schema. Gives what asks for a new connection now.
 */
export function useFollowedThread(workspaceId: string, sessionId: string, main: boolean): () => void {
  const cache = useQueryClient();
  const client = use(SessionClientContext);
  const place = useMemo(
    () => ({ cache, client, workspaceId, sessionId, main }),
    [cache, client, workspaceId, sessionId, main],
  );
  const key = `${workspaceId}/${sessionId}`;
  useEffect(() => {
    if (!place.sessionId) return undefined;
    const shared = streams.get(cache) ?? new SharedStreams();
    streams.set(cache, shared);
    const live = liveStateValue(place.workspaceId, place.sessionId);
    return shared.join(key, threadStream(place), {
      opened: () => {
        const hasLog = readLive(cache, entriesValue(place.workspaceId, place.sessionId)).length > 0;
        writeLive(cache, live, reopened(readLive(cache, live), hasLog));
      },
      closed: () => {
        const left = { ...readLive(cache, live), loaded: false };
        writeLive(cache, live, left);
        letGoLater(place, left);
      },
    });
  }, [cache, key, place]);

  return useCallback(() => {
    const live = liveStateValue(place.workspaceId, place.sessionId);
    const state = readLive(cache, live);
    if (state.trying || !streams.get(cache)?.has(key)) return;
    writeLive(cache, live, { ...state, trying: true });
    streams.get(cache)?.restart(key, threadStream(place));
  }, [cache, key, place]);
}

/**
 * Follows one session as `useFollowedThread` does. The view is drawn again when the log, the live view or the set of
 * things being written changes, not when a text grows: for that see `useStreamingReply` and `useThreadActivity`.
 */
export function useThread(workspaceId: string, sessionId: string, main: boolean): Thread {
  const reconnect = useFollowedThread(workspaceId, sessionId, main);
  const state = useLive(liveStateValue(workspaceId, sessionId), withoutTexts);
  return {
    ...state,
    entries: useThreadEntries(workspaceId, sessionId),
    earlier: useEarlierEntries(workspaceId, sessionId),
    reconnect,
  };
}

/** What a returning view may draw at once, while its stream catches up. */
function reopened(before: ThreadLiveState, hasLog: boolean): ThreadLiveState {
  if (!hasLog || !before.shown) return emptyThread;
  return { ...before, error: "", rejected: false, trying: false, loaded: false };
}

function withoutTexts(state: ThreadLiveState): Omit<Thread, "entries" | "earlier" | "reconnect"> {
  const { view, sawInput, error, rejected, trying, loaded, shown } = state;
  return {
    view,
    sawInput,
    error,
    rejected,
    trying,
    loaded,
    shown,
    streaming: [...state.streaming.values()].map(({ turnId, messageId }): StreamingMessage => ({
      turnId,
      messageId,
    })),
    inputs: [...state.inputs.values()].map(
      ({ turnId, messageId, callId, kind, lost, logged }): InputBeingWritten => ({
        turnId,
        messageId,
        callId,
        kind,
        lost,
        logged,
      }),
    ),
    running: runningCalls(state.running),
  };
}

function runningCalls(running: ReadonlySet<string>): readonly { readonly callId: string }[] {
  return [...running].map((callId) => ({ callId }));
}

/** What was written so far of one agent message; nothing once it is logged. */
export function useStreamingReply(
  workspaceId: string,
  sessionId: string,
  messageId: string,
): StreamingText | undefined {
  return useLive(liveStateValue(workspaceId, sessionId), ({ streaming }) => streaming.get(messageId));
}

/** Something of the live view, as long as somebody follows the session; nothing before the first view. */
export function useThreadView<Selected>(
  workspaceId: string,
  sessionId: string,
  select: (view: View) => Selected,
): Selected | undefined {
  return useLive(liveStateValue(workspaceId, sessionId), ({ view }) => view && select(view));
}

interface ThreadActivity {
  readonly running: readonly { readonly callId: string }[];
  readonly inputs: readonly ToolInputDraft[];
}

/** Something of what the agent is doing, down to the arguments it is writing. */
export function useThreadActivity<Selected>(
  workspaceId: string,
  sessionId: string,
  select: (activity: ThreadActivity) => Selected,
): Selected {
  return useLive(liveStateValue(workspaceId, sessionId), ({ running, inputs }) =>
    select({ running: runningCalls(running), inputs: [...inputs.values()] }),
  );
}

/** The log as far as it is known here; nobody is asked for it. */
function useThreadEntries(workspaceId: string, sessionId: string): readonly Entry[] {
  return useLive(entriesValue(workspaceId, sessionId));
}

/** What is known of a session now, read once. */
export function readThread(
  cache: QueryClient,
  workspaceId: string,
  sessionId: string,
): { readonly view: View | undefined; readonly entries: readonly Entry[] } {
  return {
    view: readLive(cache, liveStateValue(workspaceId, sessionId)).view,
    entries: readLive(cache, entriesValue(workspaceId, sessionId)),
  };
}

interface LeftThread {
  readonly cache: QueryClient;
  readonly workspaceId: string;
  readonly sessionId: string;
}

/**
 * Frees what a session that nobody looks at any more has left behind, once the person has sent all they wrote and read
 * to the end.
 */
function letGoLater(thread: LeftThread, left: ThreadLiveState): void {
  const { cache, workspaceId, sessionId } = thread;
  setTimeout(() => {
    // Somebody has opened the session since. Once they leave it, a timer of its own follows.
    if (readLive(cache, liveStateValue(workspaceId, sessionId)) !== left) return;
    const { main = false, spaceId } = left.view?.session ?? {};
    const draftKey = main
      ? chatDraftKey(workspaceId, spaceId)
      : taskDraftKey(workspaceId, sessionId, spaceId);
    // Where somebody reads may lie further up than a thread begins when it opens anew.
    const isNeeded = hasUnsent(draftKey) || readingPlace(sessionId) !== undefined;
    if (isNeeded || !dropThreadCache(thread)) letGoLater(thread, left);
  }, keptMs);
}

/** Tells whether nobody needed it. */
function dropThreadCache({ cache, workspaceId, sessionId }: LeftThread): boolean {
  const keys = [
    entriesValue(workspaceId, sessionId),
    earlierValue(workspaceId, sessionId),
    liveStateValue(workspaceId, sessionId),
  ].map(({ queryKey }) => queryKey);
  // Some screens read a thread without following it.
  const isRead = keys.some((queryKey) => cache.getQueryCache().find({ queryKey })?.getObserversCount());
  if (isRead) return false;
  for (const queryKey of keys) cache.removeQueries({ queryKey, exact: true });
  return true;
}

function useEarlierEntries(workspaceId: string, sessionId: string): EarlierEntries {
  const cache = useQueryClient();
  const client = use(SessionClientContext);
  const { isPending, error, mutate } = useMutation({
    mutationFn: async (hold: () => void) => {
      const log = entriesValue(workspaceId, sessionId);
      const beforeSeq = readLive(cache, log)[0]?.seq;
      if (beforeSeq === undefined) return;
      const page = await client.listEntries({ workspaceId, sessionId, beforeSeq, pageSize: earlierPageSize });
      const known = readLive(cache, log);
      const first = known[0]?.seq ?? beforeSeq;
      hold();
      writeLive(
        cache,
        log,
        extendLog(
          known,
          page.entries.filter(({ seq }) => seq < first),
          "before",
        ),
      );
      writeLive(cache, earlierValue(workspaceId, sessionId), page.hasMore);
    },
  });
  const more = useLive(earlierValue(workspaceId, sessionId));
  return useMemo(
    () => ({
      more,
      loading: isPending,
      error: error ? errorMessage(error) : "",
      load: (hold) => {
        if (!isPending) mutate(hold);
      },
    }),
    [more, isPending, error, mutate],
  );
}
