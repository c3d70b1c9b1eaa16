/*
 * Keeps a workspace's sessions in the query cache and gives views their parts of it. A shared
 * stream writes new sessions there, and loading older ones merges pages into the same list, while
 * the watch value beside it holds the loading state, the error and the cursor for going further
 * back. A single session's summary is fetched separately only if its caller has none and the list
 * has loaded.
 */
import { useMutation, useQuery, useQueryClient, type QueryClient } from "@tanstack/react-query";
import { use, useEffect, useMemo } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { SharedStreams } from "~/pages/api/shared-streams.ts";
import { useThreadQuery } from "./data/session-queries.ts";
import { readLive, useLive, writeLive } from "./live-value.ts";
import { subtreeOf } from "./model/session-tree.ts";
import { SessionClientContext } from "./session-client.ts";
import { mergeSessions, threadsValue, threadsWatchValue, workspaceStream } from "./workspace-stream.ts";

/**
 * One set of streams per query client, so views on the same cache share connections; the weak key
 * lets the set go with its client.
 */
const streams = new WeakMap<QueryClient, SharedStreams>();

/** The workspace's sessions, kept live while anybody looks; with a root, only it and the tasks under it. */
export function useThreads(workspaceId: string, rootId?: string) {
  const cache = useQueryClient();
  const client = use(SessionClientContext);
  useEffect(() => {
    if (!workspaceId) return undefined;
    const shared = streams.get(cache) ?? new SharedStreams();
    streams.set(cache, shared);
    // What `join` returns is the effect's cleanup, so a view leaves the stream when it unmounts or
    // changes workspace.
    return shared.join(workspaceId, workspaceStream(cache, client, workspaceId));
  }, [cache, client, workspaceId]);

  const all = useLive(threadsValue(workspaceId));
  const threads = useMemo(() => (rootId === undefined ? all : subtreeOf(all, rootId)), [all, rootId]);
  const watch = threadsWatchValue(workspaceId);
  return {
    threads,
    loaded: useLive(watch, ({ loaded }) => loaded),
    error: useLive(watch, ({ error }) => error),
  };
}

/** Further back than the list began. */
export function useOlderSessions(workspaceId: string) {
  const cache = useQueryClient();
  const client = use(SessionClientContext);
  const threads = threadsValue(workspaceId);
  const watch = threadsWatchValue(workspaceId);
  const { isPending, error, mutate } = useMutation({
    mutationFn: async () => {
      const { older } = readLive(cache, watch);
      const { sessions, hasMore } = await client.listSessions({ workspaceId, beforeChange: older });
      // A page may hold an older version of a session that the stream has updated since: a known
      // one at change 5 outranks the page's at 2.
      const isNewer = (own: Session, other: Session): boolean => own.change > other.change;
      writeLive(cache, threads, mergeSessions(readLive(cache, threads), sessions, isNewer));
      // The last session's change is where the next page begins. Zero means that nothing older is
      // left, which also covers an empty page.
      const next = hasMore ? (sessions.at(-1)?.change ?? 0n) : 0n;
      // Read again rather than reused from before the request, since the stream may have written
      // to it meanwhile.
      writeLive(cache, watch, { ...readLive(cache, watch), older: next });
    },
  });
  const more = useLive(watch, ({ older }) => older > 0n);
  return {
    more,
    loading: isPending,
    error: error ? errorMessage(error) : "",
    load: () => {
      if (!isPending && more) mutate();
    },
  };
}

/** One session: as its caller knows it, else as the thread left it, else fetched once the list has come without it. */
export function useThreadSummary(workspaceId: string, sessionId: string, given: Session | undefined) {
  const hasList = useLive(threadsWatchValue(workspaceId), ({ loaded }) => loaded);
  const query = useThreadQuery(workspaceId, sessionId);
  const isNeeded = !given && workspaceId !== "" && sessionId !== "" && hasList;
  const { data, isFetched } = useQuery({ ...query, enabled: isNeeded });
  // `isFetched` is also true after a failed fetch, so a session can be known to have no summary.
  return { summary: given ?? data, known: given !== undefined || isFetched };
}
