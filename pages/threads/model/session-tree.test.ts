/*
 * Checks that chatOf climbs parent ids to a session without a parent, and gives undefined when the
 * climb finds none.
 */
import { expect, test } from "vitest";
import { chatOf } from "./session-tree.ts";

/**
 * hen and egg name each other, so only the step limit ends that walk.
 */
const sessions = [
  { id: "chat", parentSessionId: "" },
  { id: "task", parentSessionId: "chat" },
  { id: "task of the task", parentSessionId: "task" },
  { id: "orphan", parentSessionId: "gone" },
  { id: "hen", parentSessionId: "egg" },
  { id: "egg", parentSessionId: "hen" },
];

test.each([
  ["task of the task", "chat"],
  ["chat", "chat"],
  ["orphan", undefined],
  ["hen", undefined],
  ["unknown", undefined],
])("the chat of the session “%s” is %s", (id, chat) => {
  expect(chatOf(sessions, id)?.id).toBe(chat);
});
