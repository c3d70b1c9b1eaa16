import type { Client } from "@connectrpc/connect";
import {
  type NotificationService,
  PresenceState,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import type { Presence } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";

const states = {
  active: PresenceState.ACTIVE,
  idle: PresenceState.IDLE,
  locked: PresenceState.LOCKED,
} as const;

interface PresenceReports {
  /** Tells the service where the person is, and that a chat they look at is read. */
  report(presence: Presence): void;
  /** The chat on screen counts as unread again: something may have come while nobody listened. */
  forgetRead(): void;
}

/** Reports one after another, so that the service hears them in order. */
export function presenceReports(
  service: Client<typeof NotificationService>,
  deviceID: Promise<string>,
  log: Log,
): PresenceReports {
  let markedRead = "";
  let reporting = Promise.resolve();

  const tell = async ({ state, session, focused }: Presence): Promise<void> => {
    const deviceId = await deviceID;
    await service.reportPresence({ deviceId, state: states[state], sessionId: session, focused });
    const reading = state === "active" && focused ? session : "";
    if (reading && reading !== markedRead) await service.markRead({ sessionId: reading });
    markedRead = reading;
  };

  return {
    report: (presence) => {
      reporting = reporting
        .then(() => tell(presence))
        .catch((error: unknown) => log("notifications:presence", { error: String(error) }));
    },
    forgetRead: () => {
      reporting = reporting.then(() => {
        markedRead = "";
      });
    },
  };
}
