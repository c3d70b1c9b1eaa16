/*
 * Runs the inbox follower against a hand-fed stream and a list that fails once, then checks how
 * the two sources are merged.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import {
  type ListNotificationsResponse,
  ListNotificationsResponseSchema,
  WatchInboxResponseSchema,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { readLive } from "~/pages/threads/live-value.ts";
import { activityValue, followActivity } from "./activity-feed.ts";

test("the inbox keeps the newest copy of each notification, and asks again for the list that failed", async () => {
  const cache = new QueryClient();
  const state = () => readLive(cache, activityValue);
  // Joins ID and change number, so "a2" is notification a at change 2.
  const changes = () => [...state().byId.values()].map(({ id, change }) => `${id}${change}`);
  const inbox = new TransformStream<object, object>();
  const writer = inbox.writable.getWriter();
  async function* watchInbox() {
    for await (const message of inbox.readable) yield create(WatchInboxResponseSchema, message);
  }
  const page = (init: object) => Promise.resolve(create(ListNotificationsResponseSchema, init));
  // The first request fails. The second attempt gets two pages, the first of which names the token
  // "2" for the next.
  const listNotifications = vi
    .fn<() => Promise<ListNotificationsResponse>>()
    .mockRejectedValueOnce(new Error("The list isn’t there."))
    .mockReturnValueOnce(page({ notifications: [{ id: "a", change: 1n }], nextPageToken: "2" }))
    .mockReturnValueOnce(page({ notifications: [{ id: "b", change: 3n }] }));

  const stop = followActivity(cache, { watchInbox, listNotifications });
  await writer.write({ notifications: [{ id: "a", change: 2n }], counts: { needsYou: 2 } });
  // The wait matters: a message that came before the failure was noted would not start the second
  // attempt.
  await vi.waitFor(() => expect(state().error).not.toBe(""));
  await writer.write({ notifications: [{ id: "c", change: 4n }] });
  // The stream's a at change 2 outlasts the list's older copy at change 1. The order is that of
  // insertion into the map: a and c from the stream, then b from the second page.
  await vi.waitFor(() => expect(changes()).toEqual(["a2", "c4", "b3"]));
  expect(state()).toMatchObject({ loaded: true, error: "", counts: { needsYou: 2 } });
  stop();
  // Stopping removes the cached entry, so reading falls back to the initial state.
  expect(state().loaded).toBe(false);
});
