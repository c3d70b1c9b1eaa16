/*
 * Keeps a person's notifications in the query cache, fed by a live stream and by a paged list of
 * what needs them. The first message on the stream starts the list, and both sources are merged by
 * change number, so it doesn't matter which copy arrives first. Stopping aborts both and clears
 * the cache entry.
 */
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { notificationClient } from "~/pages/api/clients/notification.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { followInbox } from "~/pages/api/followers.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { type LiveValue, readLive, writeLive } from "~/pages/threads/live-value.ts";
import { type ActivityState, emptyActivity, mergeNotifications } from "./activity-list.ts";

export const activityValue: LiveValue<ActivityState> = {
  queryKey: queryKeys.inbox(),
  initial: emptyActivity,
};

type InboxClient = Pick<typeof notificationClient, "watchInbox" | "listNotifications">;

const pageSize = 100;

/** Keeps the person's inbox at hand for as long as the shell is there. */
export function useActivityFeed(userId: string): void {
  const cache = useQueryClient();
  // The follower's stop function serves as the effect's cleanup, so a change of user ends the old
  // inbox before the next one starts. An empty ID follows nothing.
  useEffect(() => (userId ? followActivity(cache) : undefined), [cache, userId]);
}

export function followActivity(cache: QueryClient, client: InboxClient = notificationClient): () => void {
  const leaving = new AbortController();
  const { signal } = leaving;
  let isListDue = true;
  const update = (change: Partial<ActivityState>) => {
    // An answer that arrives after stopping must not write, or it would bring back the entry that
    // was just removed.
    if (!signal.aborted) writeLive(cache, activityValue, { ...readLive(cache, activityValue), ...change });
  };
  const failed = (error: unknown) => update({ error: errorMessage(error) });

  /** The stream may begin after something that still waits for the person. */
  const loadList = async () => {
    // Cleared before the first await, so messages that come in during loading don't start a second
    // run.
    isListDue = false;
    try {
      let pageToken = "";
      do {
        // oxlint-disable-next-line no-await-in-loop -- each page names the next
        const page = await client.listNotifications({ needsYou: true, pageSize, pageToken }, { signal });
        // Read anew after each page, because the stream may have written while the request was
        // under way.
        const { byId } = readLive(cache, activityValue);
        update({ byId: mergeNotifications(byId, page.notifications) });
        pageToken = page.nextPageToken;
      } while (pageToken);
    } catch (error) {
      // The next message on the stream tries again from the first page. Pages already merged stay.
      isListDue = true;
      failed(error);
    }
  };
  void followInbox(
    signal,
    {
      changed({ notifications, counts }, first) {
        const known = first ? emptyActivity.byId : readLive(cache, activityValue).byId;
        const byId = mergeNotifications(known, notifications);
        // A message without counts leaves the earlier ones standing.
        update({ byId, ...(counts && { counts }), loaded: true, error: "" });
        if (isListDue) void loadList();
      },
      retrying: failed,
      rejected: failed,
    },
    client,
  );
  return () => {
    leaving.abort();
    // With exact, queries whose keys merely begin with this one are left alone.
    cache.removeQueries({ queryKey: activityValue.queryKey, exact: true });
  };
}
