import { Code, ConnectError } from "@connectrpc/connect";
import { notifyManager, type QueryClient } from "@tanstack/react-query";
import type { Delta, Entry, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { followSession } from "~/pages/api/followers.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { StartStream } from "~/pages/api/shared-streams.ts";
import { readLive, writeLive } from "./live-value.ts";
import { extendLog, loggedMessageIds } from "./logged-messages.ts";
import { onNextFrame } from "./next-frame.ts";
import { retryText } from "./retry-text.ts";
import type { SessionClient } from "./session-client.ts";
import { shareUnchanged } from "./share-unchanged.ts";
import { applyDeltas, applyEntries, applyView, streamMemory } from "./thread-changes.ts";
import {
  earlierValue,
  entriesValue,
  liveStateValue,
  presentedValue,
  type ThreadLiveState,
} from "./thread-state.ts";

interface ThreadPlace {
  readonly cache: QueryClient;
  readonly client: Pick<SessionClient, "watchSession">;
  readonly workspaceId: string;
  readonly sessionId: string;
  /** A main chat may go back years: it opens with its last entries only. */
  readonly main: boolean;
}

const mainChatTail = 100;
const viewGraceMs = 300;
const unavailableText =
  "This conversation isn’t available. It may have been removed, or you may no longer have access to it.";

/** Keeps a session's log, its view and what is being written in the cache. */
export function threadStream({ cache, client, workspaceId, sessionId, main }: ThreadPlace): StartStream {
  return (ended) => {
    const leaving = new AbortController();
    const live = liveStateValue(workspaceId, sessionId);
    const log = entriesValue(workspaceId, sessionId);
    const readState = (): ThreadLiveState => readLive(cache, live);
    const update = (change: Partial<ThreadLiveState>): void =>
      writeLive(cache, live, { ...readState(), ...change });

    if (readState().rejected) update({ error: "", rejected: false });
    const known = readLive(cache, log);
    let memory = streamMemory(readState(), loggedMessageIds(known));
    /** The log on screen holds what the service has lost. It stays until the first of the new one is there. */
    let isOutdated = false;
    const clearLog = (): void => {
      isOutdated = false;
      writeLive(cache, log, log.initial);
      writeLive(cache, earlierValue(workspaceId, sessionId), false);
      memory = streamMemory(readState(), loggedMessageIds(log.initial));
    };

    let pending: Delta[] = [];
    const flush = (): void => {
      const deltas = pending;
      pending = [];
      if (deltas.length) writeLive(cache, live, applyDeltas(readState(), deltas, memory));
    };

    /**
     * Parts of a long log that is still loading. They go in together: with each part alone, views would read the whole
     * log again.
     */
    let gathered: readonly Entry[] = [];
    const addToLog = (entries: readonly Entry[]): void => {
      const added = gathered.length > 0 ? [...gathered, ...entries] : entries;
      gathered = [];
      const longer = extendLog(readLive(cache, log), added, "after");
      writeLive(cache, log, longer);
      memory = { ...memory, logged: loggedMessageIds(longer) };
      const state = applyEntries(readState(), added, memory);
      const isFine = !state.error && !state.trying;
      writeLive(cache, live, isFine ? state : { ...state, error: "", trying: false });
    };

    let isCaughtUp = false;
    let hasView = false;
    let grace: ReturnType<typeof setTimeout> | undefined;
    const settle = (): void => {
      if (!readState().loaded) update({ loaded: true, shown: true });
    };
    const checkLoaded = (): void => {
      if (!isCaughtUp) return;
      if (hasView) {
        clearTimeout(grace);
        settle();
      } else grace ??= setTimeout(settle, viewGraceMs);
    };
    /** What has come since the last drawing, in its order. */
    let arrived: (() => void)[] = [];
    let cancelDrawing: (() => void) | undefined;
    const draw = (): void => {
      cancelDrawing?.();
      cancelDrawing = undefined;
      const changes = arrived;
      arrived = [];
      // A finished reply leaves the texts being written and joins the log: in one batch, views draw it as one change.
      notifyManager.batch(() => {
        for (const change of changes) change();
        flush();
      });
    };
    /** After a held-up connection, hundreds of steps may come at once: they are drawn together. */
    const hear = (change: () => void): void => {
      arrived.push(change);
      if (readState().loaded) cancelDrawing ??= onNextFrame(draw);
      else draw();
    };

    const notice = (change: Partial<ThreadLiveState>): void => {
      draw();
      if (gathered.length > 0) addToLog([]);
      const canShow = isCaughtUp || readLive(cache, log).length > 0;
      update({ ...change, trying: false, ...(canShow && { shown: true }) });
    };

    void followSession(
      {
        workspaceId,
        sessionId,
        afterSeq: known.at(-1)?.seq ?? 0n,
        tail: main ? mainChatTail : 0,
        replay: true,
      },
      leaving.signal,
      {
        delta: (delta) => hear(() => void pending.push(delta)),
        entries: ({ entries, hasEarlier, caughtUp }) =>
          hear(() => {
            flush();
            if (isOutdated) clearLog();
            if (hasEarlier) writeLive(cache, earlierValue(workspaceId, sessionId), true);
            if (caughtUp || readState().shown) addToLog(entries);
            else gathered = [...gathered, ...entries];
            isCaughtUp ||= caughtUp;
            checkLoaded();
          }),
        view: (received) =>
          hear(() => {
            flush();
            const before = readState();
            const view = shareUnchanged(before.view, received);
            if (view !== before.view) {
              keepForOthers(cache, workspaceId, sessionId, view);
              writeLive(cache, live, applyView(before, view, memory));
            }
            hasView = true;
            checkLoaded();
          }),
        startsOver: () => hear(() => void (isOutdated = true)),
        retrying: (error) => notice({ error: retryText(error) }),
        rejected: (error) => {
          notice({ error: finalText(error), rejected: true });
          ended();
          // The person may have been taken out of a Space.
          void cache.invalidateQueries({ queryKey: queryKeys.spaces(workspaceId) });
        },
      },
      client,
    );
    return () => {
      leaving.abort();
      cancelDrawing?.();
      clearTimeout(grace);
    };
  };
}

/** Screens that show a session without following it read these. */
function keepForOthers(cache: QueryClient, workspaceId: string, sessionId: string, view: View): void {
  const { session, presented } = view;
  writeLive(cache, presentedValue(workspaceId, sessionId), presented);
  if (!session) return;
  cache.setQueryData(queryKeys.thread(workspaceId, sessionId), session);
  if (!session.main) return;
  const key = session.spaceId
    ? queryKeys.spaceChat(workspaceId, session.spaceId)
    : queryKeys.mainSession(workspaceId);
  cache.setQueryData(key, session);
}

function finalText(error: unknown): string {
  const isGone =
    error instanceof ConnectError && (error.code === Code.NotFound || error.code === Code.PermissionDenied);
  return isGone ? unavailableText : errorMessage(error);
}
