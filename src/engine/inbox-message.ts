/*
 * Turns one response of the inbox into the message that tells the main process which banners to
 * show and which to remove. Closed notifications decide both lists.
 */
import {
  type Notification,
  NotificationState,
  type WatchInboxResponse,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import type { Banner, NotificationsMessage } from "~/src/shared/engine-messages.ts";

/** What the main process should show, remove and count after one word from the inbox. */
export function inboxMessage(
  { notifications, banners, counts }: WatchInboxResponse,
  all: boolean,
): NotificationsMessage {
  const closed = notifications.filter((notification) => !isOpen(notification));
  // A banner may still look open while the same response lists its notification as closed. Its id
  // in this set keeps it from being shown and removed at once.
  const gone = new Set(closed.map(({ id }) => id));
  return {
    type: "notifications",
    ...(counts && { badge: counts.needsYou }),
    show: banners.filter((banner) => isOpen(banner) && !gone.has(banner.id)).map(bannerOf),
    remove: closed.map(({ id, bannerKey }) => ({ id, key: bannerKey })),
    all,
  };
}

function isOpen({ state }: Notification): boolean {
  // States other than these two count as closed, including ones added to the enum later.
  return state === NotificationState.UNREAD || state === NotificationState.SEEN;
}

function bannerOf(notification: Notification): Banner {
  return {
    id: notification.id,
    key: notification.bannerKey,
    group: notification.threadKey,
    kind: notification.kind,
    title: notification.title,
    body: notification.body,
    link: notification.link,
    session: notification.sessionId,
    workspace: notification.workspaceId,
    subject: notification.subjectId,
    decideInChat: notification.fields["decide_in_chat"] === "true",
  };
}
