import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type InboxCounts,
  type Notification,
  NotificationState,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";

export interface ActivityState {
  readonly byId: ReadonlyMap<string, Notification>;
  readonly counts?: InboxCounts;
  /** The inbox has been heard from. */
  readonly loaded: boolean;
  /** For people; empty for none. */
  readonly error: string;
}

export const emptyActivity: ActivityState = { byId: new Map(), loaded: false, error: "" };

/** Whichever copy of a notification changed last stays. */
export function mergeNotifications(
  byId: ReadonlyMap<string, Notification>,
  notifications: readonly Notification[],
): ReadonlyMap<string, Notification> {
  const merged = new Map(byId);
  for (const notification of notifications) {
    const own = merged.get(notification.id);
    if (!own || notification.change >= own.change) merged.set(notification.id, notification);
  }
  return merged;
}

export function isOpen({ state }: Notification): boolean {
  return state === NotificationState.UNREAD || state === NotificationState.SEEN;
}

export function notificationDate({ createdAt }: Notification): Date {
  return createdAt ? timestampDate(createdAt) : new Date(0);
}

/** The time of today, and the day of anything earlier. */
export function notificationTimeLabel(date: Date): string {
  return date.toDateString() === new Date().toDateString()
    ? date.toLocaleTimeString("en", { hour: "numeric", minute: "2-digit" })
    : date.toLocaleDateString("en", { month: "short", day: "numeric" });
}

/** What the popover lists: whatever needs the person first, each part with the newest on top. */
export function activitySections(byId: ActivityState["byId"]) {
  const list = [...byId.values()]
    .filter(({ state }) => state !== NotificationState.WITHDRAWN)
    .toSorted((one, other) => notificationDate(other).getTime() - notificationDate(one).getTime());
  const needsPerson = (one: Notification) => one.badge && isOpen(one);
  return [
    { title: "Needs you", notifications: list.filter(needsPerson) },
    { title: "Recent", notifications: list.filter((one) => !needsPerson(one)) },
  ].filter(({ notifications }) => notifications.length > 0);
}
