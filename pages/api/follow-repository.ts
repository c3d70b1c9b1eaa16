/*
 * Lets several screens follow one repository over a single stream. The first follower opens a
 * feed, later ones join it, and the last to leave aborts it. runFeed reads the stream through
 * followStream, keeps the cursor to resume from, and tells the followers of the feed what it
 * hears. The feed also remembers whether it is live and caught up, so that a late follower can be
 * told without waiting for the next message.
 */
import { ConnectError } from "@connectrpc/connect";
import type { RepositoryChange } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { eventClient } from "./clients/event.ts";
import { followStream, isFinalWatchError } from "./follow-stream.ts";

interface FollowedRepository {
  readonly workspaceId: string;
  readonly repoId: string;
}

export interface RepositoryFollower {
  readonly changed: (events: readonly RepositoryChange[]) => void;
  /** New thumbnails exist. */
  readonly thumbnails: () => void;
  /**
   * Changes may have been missed, so read again what is shown. `resync` tells that the service had
   * forgotten the place to resume from.
   */
  readonly caughtUp: (resync: boolean) => void;
  readonly live: (live: boolean) => void;
  readonly rejected?: (error: unknown) => void;
}

interface Feed {
  readonly end: AbortController;
  readonly followers: Set<RepositoryFollower>;
  /**
   * Undefined until the first message or the first reported break; until then a new follower is
   * told nothing.
   */
  live: boolean | undefined;
  caughtUp: boolean;
}

/** Asks for changes from now on, with no history. */
const fromNow = 2n ** 64n - 1n;

/** All screens of a repository share its one feed. */
const feeds = new Map<string, Feed>();

export function followRepository(
  repository: FollowedRepository,
  signal: AbortSignal,
  follower: RepositoryFollower,
  client: Pick<typeof eventClient, "watchRepository"> = eventClient,
): void {
  // A signal that has aborted fires no further abort event, so this follower would never leave and
  // its feed would stay open.
  if (signal.aborted) return;
  const key = `${repository.workspaceId}/${repository.repoId}`;
  // The client of the follower that opens the feed is used for all; a later one's is ignored.
  const feed = feeds.get(key) ?? openFeed(key, repository, client);
  feed.followers.add(follower);
  signal.addEventListener("abort", () => leave(key, feed, follower), { once: true });

  if (feed.live !== undefined) follower.live(feed.live);
  if (feed.caughtUp) {
    // Deferred until the caller has control back; the follower may have left by then, hence the
    // check.
    queueMicrotask(() => {
      if (feed.followers.has(follower)) follower.caughtUp(false);
    });
  }
}

function openFeed(
  key: string,
  repository: FollowedRepository,
  client: Pick<typeof eventClient, "watchRepository">,
): Feed {
  const feed: Feed = { end: new AbortController(), followers: new Set(), live: undefined, caughtUp: false };
  feeds.set(key, feed);
  // Opens the stream at once but tells nothing before its first await, so the follower that the
  // caller adds next misses no message.
  void runFeed(key, feed, repository, client);
  return feed;
}

function leave(key: string, feed: Feed, follower: RepositoryFollower): void {
  feed.followers.delete(follower);
  if (feed.followers.size > 0) return;
  feed.end.abort();
  unregister(key, feed);
}

/** A newer feed may have taken the place already. */
function unregister(key: string, feed: Feed): void {
  if (feeds.get(key) === feed) feeds.delete(key);
}

function runFeed(
  key: string,
  feed: Feed,
  repository: FollowedRepository,
  client: Pick<typeof eventClient, "watchRepository">,
): Promise<void> {
  let cursor = fromNow;
  let resync = false;
  const tell = (say: (follower: RepositoryFollower) => void): void => feed.followers.forEach(say);
  const setLive = (live: boolean): void => {
    feed.live = live;
    // Whoever joins during a reported break hears caughtUp from the next connection's first
    // message instead.
    if (!live) feed.caughtUp = false;
    tell((follower) => follower.live(live));
  };

  return followStream(
    feed.end.signal,
    {
      retrying: () => setLive(false),
      rejected: (error) => {
        // Goes first, so that a follower which follows again from its rejected callback opens a
        // new feed rather than joining the finished one.
        unregister(key, feed);
        tell((follower) => follower.rejected?.(error));
      },
      // The service may ask for a fresh start with a code that is final otherwise.
      isFinal: (error) => !isResync(error) && isFinalWatchError(error),
    },
    async (signal, heard) => {
      let first = true;
      try {
        for await (const message of client.watchRepository({ repository, afterSeq: cursor }, { signal })) {
          signal.throwIfAborted();
          heard();
          cursor = message.caughtUpSeq;
          setLive(true);
          if (message.events.length > 0) tell((follower) => follower.changed(message.events));
          else if (message.thumbnailsReady) tell((follower) => follower.thumbnails());
          // Once per connection, after the message's own events have been passed on.
          if (first) {
            feed.caughtUp = true;
            const missed = resync;
            tell((follower) => follower.caughtUp(missed));
          }
          resync = false;
          first = false;
        }
      } catch (error) {
        if (isResync(error)) {
          cursor = fromNow;
          resync = true;
        }
        // followStream has to see the failure to tell of the break.
        throw error;
      }
    },
  );
}

/** The service has forgotten the place to resume from. */
function isResync(error: unknown): boolean {
  return error instanceof ConnectError && error.rawMessage.startsWith("RESYNC_REQUIRED");
}
