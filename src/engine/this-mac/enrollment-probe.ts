import type { Connect } from "./connect.ts";
import type { Daemon } from "./daemon.ts";
import { enrollment, enrollmentFailed } from "./enrollment.ts";
import { refusal } from "./failures.ts";
import { background, connected, mine, orphaned, type ThisMac } from "./state.ts";

const patienceMs = 30_000;
const intervalMs = 60_000;

/** Finds out, at every call, why the daemon doesn't get connected, and mends what can be mended without its person. */
export function enrollmentProbe(mac: ThisMac, daemon: Daemon, connect: Connect): () => Promise<void> {
  const { state, clock, log } = mac;
  let watched: ThisMac["state"]["child"];
  let unconnectedSince: number | undefined;
  let checkedAt = -Infinity;
  let isSetUpAgain = false;

  /** Asks the API what is wrong. */
  const checkKey = async (): Promise<void> => {
    const { saved, child, session, enrollments } = state;
    // A daemon that was just started gets the whole time to connect.
    if (child !== watched) unconnectedSince = undefined;
    watched = child;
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
  };

  /** Takes over a Mac that somebody else's dead enrollment is still on. */
  const reenroll = async (): Promise<void> => {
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
  };

  return async () => {
    await checkKey();
    await reenroll();
  };
}
