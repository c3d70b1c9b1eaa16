import { AppUpdatePhase } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import type { Clock } from "~/packages/engine/clock.ts";
import type { Release } from "~/src/shared/feed.ts";
import { changes } from "./changes.ts";

/** What people see of an update. */
interface ShownUpdate {
  readonly phase?: AppUpdatePhase;
  readonly version?: string;
  readonly note?: string;
  readonly error?: string;
  readonly restarting?: boolean;
}

/** What checking and installing share. */
export interface UpdateState {
  /** The verified download that waits for the person. */
  waiting: { readonly release: Release; readonly archive: string } | undefined;
  isInstalling: boolean;
  readonly shown: () => ShownUpdate;
  readonly show: (next: ShownUpdate) => void;
  /** Settles at the next change, after the heartbeat, or when the watcher leaves. */
  readonly changed: (signal: AbortSignal) => Promise<void>;
}

const heartbeatMs = 10_000;

/** `ready` hears whether an update waits, whenever that changes. */
export function updateState(ready: (ready: boolean) => void, clock: Clock): UpdateState {
  let shown: ShownUpdate = {};
  const { tell, next: changed } = changes(clock);
  return {
    waiting: undefined,
    isInstalling: false,
    shown: () => shown,
    show(next) {
      const waited = isWaiting(shown);
      shown = next;
      if (isWaiting(next) !== waited) ready(!waited);
      tell();
    },
    changed: (signal) => changed(signal, heartbeatMs),
  };
}

function isWaiting({ phase }: ShownUpdate): boolean {
  return phase === AppUpdatePhase.READY || phase === AppUpdatePhase.INSTALLING;
}
