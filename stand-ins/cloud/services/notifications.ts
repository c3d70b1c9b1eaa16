/*
 * Keeps each person's inbox up to date on their devices and decides which notifications show a
 * banner. A device registers first; only then can it report its presence or open a watch under its
 * id, while a watch without a device id works but gets no banners. Notifications carry a change
 * number, and a stream moves its cursor along these numbers, so a client can resume from the last
 * nextChange it got. The presence that a device reports feeds the choice of banners.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type NotificationSchema,
  type NotificationService,
  NotificationState,
  PresenceState,
  type WatchInboxResponseSchema,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { signedIn } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { inboxTopic, isLookingAt, isOpen, moveNotifications } from "../inbox.ts";
import { pageOf } from "../paging.ts";
import type { DeviceRecord, NotificationRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { follow } from "../streams.ts";

const states = {
  unread: NotificationState.UNREAD,
  seen: NotificationState.SEEN,
  read: NotificationState.READ,
  resolved: NotificationState.RESOLVED,
  withdrawn: NotificationState.WITHDRAWN,
} as const;

/**
 * A device that reports no particular state counts as idle. The Record type makes the compiler ask
 * for an entry when the enum gains a value.
 */
const presences: Readonly<Record<PresenceState, DeviceRecord["state"]>> = {
  [PresenceState.UNSPECIFIED]: "idle",
  [PresenceState.FOREGROUND]: "foreground",
  [PresenceState.BACKGROUND]: "background",
  [PresenceState.ACTIVE]: "active",
  [PresenceState.IDLE]: "idle",
  [PresenceState.LOCKED]: "locked",
};

export function notificationService(cloud: Cloud): ServiceImpl<typeof NotificationService> {
  const { state } = cloud;
  // Matches the person as well as the id, so somebody else's device is refused just like an
  // unknown one.
  const deviceOf = (deviceId: string, personId: string): DeviceRecord => {
    const device = state.devices.find((one) => one.id === deviceId && one.personId === personId);
    if (!device) throw refusal(Code.FailedPrecondition, "This device isn’t registered for notifications.");
    return device;
  };
  /** The newest stream of each device. Nobody looks at anything on a device without one, whatever it said last. */
  const streams = new Map<string, HandlerContext>();
  // No stream is open yet when the service is created, so focus left over in the state can't be
  // current.
  for (const device of state.devices) device.focused = false;
  return {
    registerDevice({ deviceId }, context) {
      const { person } = signedIn(cloud, context);
      if (!deviceId) throw refusal(Code.InvalidArgument, "This device has no name of its own.");
      // Registering again replaces the record: presence starts afresh, and the id passes to
      // whoever is signed in now.
      state.devices = [
        ...state.devices.filter((one) => one.id !== deviceId),
        { id: deviceId, personId: person.id, state: "idle", sessionId: "", focused: false },
      ];
      cloud.changed();
      return {};
    },

    async *watchInbox({ deviceId, afterChange }, context) {
      const { person } = signedIn(cloud, context);
      // Called for its refusal alone, so that an unregistered device fails before a stream opens.
      if (deviceId) deviceOf(deviceId, person.id);
      let cursor = Number(afterChange);
      // Each call tells what changed since the last one and advances the shared cursor. With the
      // cursor at 5 and own changes 4, 6 and 9, it sends 6 and 9 and sets nextChange to 9. The
      // count comes from all of the person's notifications, so it is complete even when few are
      // sent.
      const message = (): MessageInitShape<typeof WatchInboxResponseSchema> => {
        const own = state.notifications.filter((one) => one.personId === person.id);
        const changed = own.filter((one) => one.change > cursor);
        // With nothing changed, the cursor itself is the only argument and stays where it is.
        cursor = Math.max(cursor, ...changed.map((one) => one.change));
        return {
          notifications: changed.map(notificationMessage),
          banners: deviceId
            ? changed
                .filter((one) => showsBanner(deviceOf(deviceId, person.id), one))
                .map(notificationMessage)
            : [],
          counts: { needsYou: own.filter((one) => one.badge && isOpen(one)).length },
          nextChange: BigInt(cursor),
        };
      };
      streams.set(deviceId, context);
      try {
        yield* follow(cloud, context, inboxTopic(person.id), () => [message()], message);
      } finally {
        // A device may open a new stream before its old one has ended. Comparing contexts keeps
        // the old stream's end from clearing the focus that belongs to the new one. The device is
        // looked up afresh because registerDevice replaces records.
        const device = state.devices.find((one) => one.id === deviceId);
        if (device && streams.get(deviceId) === context) device.focused = false;
      }
    },

    reportPresence({ deviceId, state: presence, sessionId, focused }, context) {
      const { person } = signedIn(cloud, context);
      Object.assign(deviceOf(deviceId, person.id), { state: presences[presence], sessionId, focused });
      cloud.changed();
      return {};
    },

    listNotifications({ needsYou, pageSize, pageToken }, context) {
      const { person } = signedIn(cloud, context);
      // Withdrawn notifications are left out here, though watchInbox does send them, so that open
      // clients learn of the withdrawal.
      const listed = state.notifications
        .filter((one) => one.personId === person.id && one.state !== "withdrawn")
        .filter((one) => !needsYou || (one.badge && isOpen(one)))
        .toReversed();
      const { page, nextPageToken } = pageOf(listed, pageSize, pageToken, (one) => one.id);
      return { notifications: page.map(notificationMessage), nextPageToken };
    },

    markSeen({ ids }, context) {
      const { person } = signedIn(cloud, context);
      moveNotifications(cloud, "seen", (one) => one.personId === person.id && ids.includes(one.id));
      return {};
    },

    markRead({ ids, sessionId }, context) {
      const { person } = signedIn(cloud, context);
      // Without the test for an empty sessionId, a call that names only ids would also mark every
      // notification that belongs to no chat.
      moveNotifications(
        cloud,
        "read",
        (one) =>
          one.personId === person.id &&
          (ids.includes(one.id) || (sessionId !== "" && one.sessionId === sessionId)),
      );
      return {};
    },
  };
}

/** A device shows no banner for the chat that its person is looking at. */
function showsBanner(device: DeviceRecord, notification: NotificationRecord): boolean {
  return notification.state === "unread" && !isLookingAt(device, notification.sessionId);
}

function notificationMessage(notification: NotificationRecord): MessageInitShape<typeof NotificationSchema> {
  const { personId: _, ...shown } = notification;
  // Notifications about the same subject share a bannerKey; one without a subject uses its own id.
  return {
    ...shown,
    change: BigInt(notification.change),
    state: states[notification.state],
    createdAt: timestampFromMs(notification.createdAt),
    bannerKey: notification.subjectId || notification.id,
  };
}
