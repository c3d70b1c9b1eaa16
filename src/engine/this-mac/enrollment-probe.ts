import type { Connect } from "./connect.ts";
import type { Daemon } from "./daemon.ts";
import { enrollment, enrollmentFailed } from "./enrollment.ts";
import { refusal } from "./failures.ts";
import { background, connected, mine, orphaned, type ThisMac } from "./state.ts";

interface EnrollmentProbe {
  /** Asks the API what is wrong when the daemon doesn't get connected. */
  readonly checkKey: () => Promise<void>;
  /** Takes over a Mac that somebody else's dead enrollment is still on. */
  readonly reenroll: () => Promise<void>;
  /** A new daemon gets its time to connect. */
  readonly reset: () => void;
}

const patienceMs = 30_000;
const intervalMs = 60_000;

export function enrollmentProbe(mac: ThisMac, daemon: Daemon, connect: Connect): EnrollmentProbe {
  const { state, clock, log } = mac;
  let unconnectedSince: number | undefined;
  let checkedAt = -Infinity;
  let isSetUpAgain = false;

  return {
    async checkKey() {
      const { saved, child, session, enrollments } = state;
      if ((!child && !background(mac)) || !mine(mac, saved) || connected(mac)) {
        unconnectedSince = undefined;
        return;
      }
      const now = clock.now();
      unconnectedSince ??= now;
      if (now - unconnectedSince < patienceMs || now - checkedAt < intervalMs) return;
      checkedAt = now;
      const error = await enrollment(mac, saved, false).then(
        () => undefined,
        (cause: unknown) => cause,
      );
      const kind = refusal(error);
      const hasMoved =
        state.session !== session ||
        state.enrollments !== enrollments ||
        state.saved?.nodeID !== saved.nodeID ||
        state.saved.bootstrapToken !== saved.bootstrapToken ||
        state.child !== child;
      if (!kind || hasMoved || connected(mac)) return;
      void log("local-computer:refused", { node: saved.nodeID, kind });
      enrollmentFailed(mac, error);
      void daemon.halt();
    },

    async reenroll() {
      if (isSetUpAgain || !state.user || !orphaned(mac)) return;
      isSetUpAgain = true;
      const workspaceId = await mac.auth.getSession({}).then(
        ({ activeWorkspaceId }) => activeWorkspaceId,
        () => "",
      );
      if (!workspaceId) {
        isSetUpAgain = false;
        return;
      }
      void log("local-computer:reenroll", { node: state.saved?.nodeID });
      await connect({ workspaceId, replace: true, discard: "", still: () => orphaned(mac) }).catch(() => {});
    },

    reset() {
      unconnectedSince = undefined;
    },
  };
}
