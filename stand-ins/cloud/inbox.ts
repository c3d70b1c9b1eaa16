/*
 * Keeps the notifications of all people in one list and tells the topic of the person concerned
 * whenever one is added or changes state. Each such write takes the next number of a counter
 * shared by the whole list, so the latest write has the highest `change`.
 */
import { randomUUID } from "node:crypto";
import type { Cloud } from "./cloud.ts";
import type { DeviceRecord, NotificationRecord } from "./records.ts";

type News = Pick<NotificationRecord, "kind" | "title" | "body" | "link"> &
  Partial<
    Pick<
      NotificationRecord,
      "badge" | "threadKey" | "sessionId" | "workspaceId" | "subjectId" | "fields" | "state"
    >
  >;

/** Tells a person something; their inbox and their devices show it at once. */
export function notify(cloud: Cloud, personId: string, news: News): void {
  // The order of the spread matters: news replaces the defaults before it, but can't replace the
  // id, person, change and time after it.
  cloud.state.notifications.push({
    badge: false,
    threadKey: news.sessionId ?? "",
    sessionId: "",
    workspaceId: "",
    subjectId: "",
    fields: {},
    state: "unread",
    ...news,
    id: randomUUID(),
    personId,
    change: lastChange(cloud) + 1,
    createdAt: cloud.now(),
  });
  cloud.changed(inboxTopic(personId));
}

/** Takes notifications to another state, such as "resolved" once their question is answered. */
export function moveNotifications(
  cloud: Cloud,
  state: NotificationRecord["state"],
  concerns: (notification: NotificationRecord) => boolean,
): void {
  const rank = ["unread", "seen", "read", "resolved", "withdrawn"];
  for (const notification of cloud.state.notifications) {
    // States only move forward: a "resolved" one isn't set back to "read", and one already in the
    // state keeps its change number.
    if (rank.indexOf(notification.state) >= rank.indexOf(state) || !concerns(notification)) continue;
    notification.change = lastChange(cloud) + 1;
    notification.state = state;
    cloud.changed(inboxTopic(notification.personId));
  }
}

/** Whether a device's person has this chat before their eyes. */
export function isLookingAt({ focused, state, sessionId }: DeviceRecord, chatId: string): boolean {
  // Without the check for "", a device outside any chat would match a notification that has none.
  return focused && state === "active" && chatId !== "" && sessionId === chatId;
}

export function isOpen(notification: NotificationRecord): boolean {
  return notification.state === "unread" || notification.state === "seen";
}

export function inboxTopic(personId: string): string {
  return `inbox:${personId}`;
}

function lastChange(cloud: Cloud): number {
  // The 0 makes an empty list give 0, so the first change is 1.
  return Math.max(0, ...cloud.state.notifications.map((one) => one.change));
}
