import type { Client } from "@connectrpc/connect";
import {
  type NotificationService,
  PresenceState,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import type { Clock } from "~/packages/engine/clock.ts";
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
  /** Gives up on a report that gets no answer, as one does that was sent while the computer fell asleep. */
  giveUp(): void;
}

const reportLimitMs = 30_000;

/** Reports one after another, so that the service hears them in order. */
export function presenceReports(
  service: Client<typeof NotificationService>,
  deviceID: Promise<string>,
  log: Log,
  clock: Clock,
): PresenceReports {
  let markedRead = "";
  let reporting = Promise.resolve();
  let underWay = new AbortController();

  const tell = async ({ state, session, focused }: Presence): Promise<void> => {
    const deviceId = await deviceID;
    const own = (underWay = new AbortController());
    const { signal } = own;
    const stopTimer = clock.after(reportLimitMs, () => own.abort());
    try {
      await service.reportPresence(
        { deviceId, state: states[state], sessionId: session, focused },
        { signal },
      );
      const reading = state === "active" && focused ? session : "";
      if (reading && reading !== markedRead) await service.markRead({ sessionId: reading }, { signal });
      markedRead = reading;
    } finally {
      stopTimer();
    }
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
    giveUp: () => underWay.abort(),
  };
}
