/*
 * Checks that two logs grown from one shared empty array keep separate sets of message ids.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { type Entry, EntrySchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { extendLog, loggedMessageIds } from "./logged-messages.ts";

test("logs that begin empty know only their own messages", () => {
  const empty: readonly Entry[] = [];
  const logOf = (messageId: string) =>
    extendLog(empty, [create(EntrySchema, { body: { case: "message", value: { messageId } } })], "after");
  const [one, other] = [logOf("m1"), logOf("m2")];
  // Had both logs taken over a set kept for the empty array, all three would list m1 and m2.
  expect([one, other, empty].map((log) => [...loggedMessageIds(log)])).toEqual([["m1"], ["m2"], []]);
});
