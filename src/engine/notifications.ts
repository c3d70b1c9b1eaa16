import { Code, ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { isFromService } from "~/packages/agreed/retry-after.ts";
import {
  NotificationService,
  Permission,
  Platform,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { type Clock, pause } from "~/packages/engine/clock.ts";
import type {
  BannerAction,
  EngineInit,
  NotificationFailedMessage,
  NotificationsMessage,
  Presence,
  UnsentReplyMessage,
} from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import { bannerAnswers } from "./banner-answers.ts";
import { inboxMessage } from "./inbox-message.ts";
import { presenceReports } from "./presence-reports.ts";

export interface Notifications {
  /** Somebody signed in, or the session ended. */
  changed(ended: boolean): void;
  presence(presence: Presence): void;
  /** The computer woke: its open connections may be dead. */
  woke(): void;
  /** The id is the same when another engine does it again. */
  act(action: BannerAction, id: string): Promise<void>;
  /** Once all that people did on notifications has arrived, or was told not to have. */
  settled(): Promise<void>;
}

interface Options {
  readonly api: Transport;
  readonly deviceID: Promise<string>;
  readonly app: Pick<EngineInit, "version" | "build" | "os" | "locale">;
  readonly log: Log;
  readonly report: (message: NotificationsMessage | NotificationFailedMessage | UnsentReplyMessage) => void;
  readonly clock: Clock;
}

const silenceGuardMs = 45_000;
const longestBackOffMs = 30_000;
const presenceIntervalMs = 300_000;

/** Follows the signed-in person's inbox, and tells the service where they are. */
export function notifications({ api, deviceID, app, log, report, clock }: Options): Notifications {
  const service = createClient(NotificationService, api);
  const reports = presenceReports(service, deviceID, log, clock);
  /** Aborted when another person signs in or the session ends. */
  let person = new AbortController();
  let registered: AbortSignal | undefined;
  /** The connection attempt or the pause under way; aborting it goes on to the next step. */
  let step = new AbortController();
  let presence: Presence | undefined;

  const reportPresence = (): void => {
    if (presence && registered === person.signal) reports.report(presence);
  };
  const reportRegularly = (): void => {
    clock.after(presenceIntervalMs, reportRegularly);
    reportPresence();
  };
  clock.after(presenceIntervalMs, reportRegularly);

  const act = bannerAnswers(api, report, log, clock);
  const acting = new Set<Promise<void>>();
  const clear = (): void => report({ type: "notifications", badge: 0, show: [], remove: [], all: true });

  return {
    changed: (ended) => {
      person.abort();
      person = new AbortController();
      reports.forgetRead();
      step.abort();
      if (ended) clear();
      else void watch(person.signal);
    },
    presence: (latest) => {
      presence = latest;
      reportPresence();
    },
    woke: () => {
      step.abort();
      reports.giveUp();
      reportPresence();
    },
    act(action, id) {
      const acted = act(action, id, person.signal).finally(() => acting.delete(acted));
      acting.add(acted);
      return acted;
    },
    async settled() {
      await Promise.allSettled(acting);
    },
  };

  async function watch(watched: AbortSignal): Promise<void> {
    let afterChange = 0n;
    let tries = 0;
    let isFirst = true;
    while (!watched.aborted) {
      const attempt = new AbortController();
      step = attempt;
      let stopGuard = clock.after(silenceGuardMs, () => attempt.abort());
      try {
        if (registered !== watched) await register(watched, attempt.signal);
        const deviceId = await deviceID;
        let isConnected = false;
        for await (const message of service.watchInbox(
          { deviceId, afterChange },
          { signal: attempt.signal },
        )) {
          if (watched.aborted) return;
          stopGuard();
          stopGuard = clock.after(silenceGuardMs, () => attempt.abort());
          tries = 0;
          afterChange = message.nextChange;
          report(inboxMessage(message, isFirst));
          isFirst = false;
          if (!isConnected) {
            reports.forgetRead();
            reportPresence();
          }
          isConnected = true;
        }
      } catch (error) {
        if (watched.aborted) return;
        const failure = ConnectError.from(error);
        const { code } = failure;
        if (code === Code.Unauthenticated && isFromService(failure)) {
          clear();
          return;
        }
        if (code === Code.FailedPrecondition || code === Code.NotFound) registered = undefined;
        if (code !== Code.Canceled) void log("notifications:stream", { error: String(error) });
      } finally {
        stopGuard();
      }
      if (watched.aborted) return;
      // Something may make the next attempt worth trying at once.
      step = new AbortController();
      await pause(clock, Math.min(longestBackOffMs, 1000 * 2 ** tries), step.signal);
      tries += 1;
    }
  }

  async function register(watched: AbortSignal, signal: AbortSignal): Promise<void> {
    await service.registerDevice(
      {
        deviceId: await deviceID,
        platform: Platform.MACOS,
        appVersion: app.version,
        appBuild: app.build,
        osVersion: app.os,
        locale: app.locale,
        timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
        permission: Permission.NOT_DETERMINED,
      },
      { signal },
    );
    registered = watched;
    reportPresence();
  }
}
