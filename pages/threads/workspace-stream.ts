/*
 * Keeps a workspace's session list in the query cache in step with a live stream of changes. Each
 * start follows the changes from the point stored in the cache, merges every batch into the list
 * under one key and writes progress and error text under another. Because both live in the cache,
 * a later start can resume where an earlier one ended. The same messages also set off refetches:
 * of failed queries after an outage, and of everything when the person's roles turn out to differ.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import type { QueryClient } from "@tanstack/react-query";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { WorkspaceRole } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { followWorkspace } from "~/pages/api/followers.ts";
import { organizationsQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { StartStream } from "~/pages/api/shared-streams.ts";
import { readLive, writeLive, type LiveValue } from "./live-value.ts";
import { retryText } from "./retry-text.ts";
import type { SessionClient } from "./session-client.ts";

interface ThreadsWatchState {
  /** A caught-up message arrived; stays true. */
  readonly loaded: boolean;
  /**
   * What the last failure was, or empty. While it isn't empty, the next message counts as the end
   * of an outage.
   */
  readonly error: string;
  /** The change to resume from. */
  readonly next: bigint;
  /** Before which change older sessions lie; 0 when there are none. */
  readonly older: bigint;
}

const recentSessions = 50;
const noThreads: readonly Session[] = [];
const notWatched: ThreadsWatchState = { loaded: false, error: "", next: 0n, older: 0n };

export function threadsValue(workspaceId: string): LiveValue<readonly Session[]> {
  return { queryKey: queryKeys.threads(workspaceId), initial: noThreads };
}

export function threadsWatchValue(workspaceId: string): LiveValue<ThreadsWatchState> {
  return { queryKey: queryKeys.threadsWatch(workspaceId), initial: notWatched };
}

/** Keeps the list of a workspace's sessions up to date. */
export function workspaceStream(
  cache: QueryClient,
  client: Pick<SessionClient, "watchWorkspace">,
  workspaceId: string,
): StartStream {
  return (ended) => {
    const leaving = new AbortController();
    const threads = threadsValue(workspaceId);
    const watch = threadsWatchValue(workspaceId);
    // Spreads over what the cache holds at that moment, so setting only the error keeps the point
    // to resume from.
    const update = (change: Partial<ThreadsWatchState>): void =>
      writeLive(cache, watch, { ...readLive(cache, watch), ...change });
    const checkAccess = accessCheck(cache, workspaceId);

    // The stored change is of use only together with the sessions that came before it. With next
    // at 40 but an empty list, resuming after 40 would leave those sessions out, so the stream
    // begins at 0.
    const afterChange = readLive(cache, threads).length ? readLive(cache, watch).next : 0n;
    void followWorkspace(
      { workspaceId, afterChange, recent: recentSessions },
      leaving.signal,
      {
        changed: (sessions, caughtUp, message) => {
          checkAccess(message.access, sessions.length > 0);
          writeLive(cache, threads, mergeSessions(readLive(cache, threads), sessions));
          // Read before the update below clears the error: that way the first message after an
          // outage refetches, and the ones after it don't.
          const { error, loaded, next, older } = readLive(cache, watch);
          if (error) retryFailedQueries(cache);
          // The resume point only moves forward here: with next at 12, a message that says 9
          // leaves 12. The older mark changes only when a message says that there are older
          // sessions.
          update({
            error: "",
            loaded: loaded || caughtUp,
            next: message.nextChange > next ? message.nextChange : next,
            older: message.hasOlder ? message.olderBefore : older,
          });
        },
        // Has to go back to 0 explicitly, since changed ignores numbers lower than the stored one.
        startsOver: () => update({ next: 0n }),
        retrying: (error) => update({ error: retryText(error) }),
        rejected: (error) => {
          update({ error: errorMessage(error) });
          ended();
          if (error instanceof ConnectError && error.code === Code.PermissionDenied)
            void cache.invalidateQueries();
        },
      },
      client,
    );
    return () => leaving.abort();
  };
}

/** The service can be reached again: what couldn't be loaded meanwhile needn't wait for the person. */
function retryFailedQueries(cache: QueryClient): void {
  // Queries that nothing on the page observes stay as they are.
  void cache.refetchQueries({ type: "active", predicate: ({ state }) => state.status === "error" });
}

type Wins = (own: Session, other: Session) => boolean;

/** New sessions come last; of two copies of one, the other wins unless `keeps` says otherwise. */
export function mergeSessions(
  list: readonly Session[],
  others: readonly Session[],
  keeps: Wins = () => false,
): readonly Session[] {
  // Hands back the same array, so a comparison by identity sees no change.
  if (!others.length) return list;
  // A Map keeps a key's place when its value is replaced: [a, b] merged with [b2, c] gives [a, b2,
  // c].
  const merged = new Map(list.map((session) => [session.id, session]));
  for (const session of others) {
    const own = merged.get(session.id);
    if (!own || !keeps(own, session)) merged.set(session.id, session);
  }
  return [...merged.values()];
}

/** Reads everything anew once the service says that the person's rights aren't what the page took them for. */
function accessCheck(cache: QueryClient, workspaceId: string) {
  // Rights can differ in two ways: from the message before, kept in last, or from the cached role
  // lists, which are compared until one comparison has succeeded.
  let last = "";
  let isConfirmed = false;
  return (access: string, hasSessions: boolean): void => {
    if (!access) return;
    if (!hasSessions && isEitherFailing(cache)) isConfirmed = false;
    // Undefined also while the lists aren't loaded; the comparison then waits for a later message.
    const known = isConfirmed ? undefined : workspaceAccessText(cache, workspaceId);
    if (known !== undefined) isConfirmed = true;
    // With cached roles "member/member", a first message of "admin/member" counts as a change. If
    // the lists are missing, a first message changes nothing, as last is still empty.
    const hasChanged = (last && last !== access) || (known !== undefined && known !== access);
    last = access;
    if (hasChanged) void cache.invalidateQueries();
  };
}

function isEitherFailing(cache: QueryClient): boolean {
  // A query in error may still hold data from an earlier load, so the roles can be readable and
  // out of date at once.
  return [organizationsQuery.queryKey, workspacesQuery.queryKey].some(
    (queryKey) => cache.getQueryState(queryKey)?.status === "error",
  );
}

/** The person's roles as the service words them, if both lists are there. */
function workspaceAccessText(cache: QueryClient, workspaceId: string): string | undefined {
  const workspace = cache
    .getQueryData(workspacesQuery.queryKey)
    ?.workspaces.find(({ id }) => id === workspaceId);
  const organization = cache
    .getQueryData(organizationsQuery.queryKey)
    ?.organizations.find(({ id }) => id === workspace?.organizationId);
  if (!workspace || !organization) return undefined;
  // The organization comes first: its admin who is a plain member of the workspace gives
  // "admin/member". Any role but ADMIN reads as "member".
  const isAdmin = [organization.role === OrganizationRole.ADMIN, workspace.role === WorkspaceRole.ADMIN];
  return isAdmin.map((admin) => (admin ? "admin" : "member")).join("/");
}
