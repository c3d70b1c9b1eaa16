/*
 * Works out, one serial task at a time, whether the daemon should run for whoever is signed in. A
 * pass reads the session and the saved enrollment, then either renews the enrollment and starts
 * the daemon for its owner, or stops the daemon and ejects the drive if a sign-out left its mark.
 * The session number taken at the start is compared again after waits, so a pass begun before a
 * sign-out drops what it learned. A failed read or a passing renewal failure books another pass.
 */
import { exists } from "~/src/shared/exists.ts";
import type { Daemon } from "./daemon.ts";
import { enroll, enrollmentFailed, forgetFailure, readEnrollment } from "./enrollment.ts";
import { failure } from "./failures.ts";
import { configure, type Registration } from "./registration.ts";
import type { SignOut } from "./sign-out.ts";
import { background, mine, type ThisMac } from "./state.ts";

interface Resuming {
  /** Looks again at who is signed in and what should run. */
  readonly resume: () => void;
  readonly signedOut: () => void;
}

const firstRetryMs = 5000;
const longestRetryMs = 60_000;

/** Brings this Mac to where its person's enrollment wants it, at every start and every change of the session. */
export function resuming(mac: ThisMac, daemon: Daemon, signOut: SignOut): Resuming {
  const { state, log } = mac;
  // Two separate waits, so trouble reading the session doesn't lengthen the pause between
  // renewals.
  const readings = growingWait();
  const renewals = growingWait();
  /** The last renewal failed for a reason that passes. */
  let isRenewalDue = false;
  let cancelRetry = () => {};

  const resume = () => void mac.serial(task);
  const resumeLater = (delayMs: number) => void (cancelRetry = mac.clock.after(delayMs, resume));

  const task = async (): Promise<void> => {
    // The pass takes the place of a booked retry. Without this the old timer would start one more
    // pass later.
    cancelRetry();
    const { session } = state;
    const isAvailable = await mac.whenAvailable();
    if (isAvailable && mac.agent) await takeUpAgent();
    try {
      const { user } = await mac.auth.getSession({});
      // The person signed out during the request, so this answer is about a session that has
      // ended.
      if (state.session !== session) return;
      state.user = user?.id ?? "";
      await readEnrollment(mac);
      state.unread = "";
      readings.reset();
    } catch (error) {
      if (state.session !== session) return;
      state.unread = failure(error);
      void log("local-computer:unread", { error: String(error) });
      resumeLater(readings.next());
      mac.publish();
      return;
    }
    if (isAvailable && mine(mac, state.saved)) {
      await signOut.keepDrive();
      if (state.session !== session) return;
      const mayRenew = !state.displaced && !state.removed;
      // A running child is left alone unless the last renewal is still owed.
      if (mayRenew && (!state.child || isRenewalDue)) await renew(state.saved, session);
    } else {
      daemon.stop();
      if (await exists(mac.signedOutMark)) void signOut.eject();
    }
    mac.publish();
  };

  const takeUpAgent = async (): Promise<void> => {
    await daemon.refreshStatus();
    if (!background(mac) || state.halted || state.displaced || state.removed) return;
    await daemon.takeOver();
  };

  const renew = async (saved: Registration, session: number): Promise<void> => {
    // Starts as the saved registration: when `enroll` throws, `configure` below still has a record
    // to work with.
    let record: Registration | undefined = saved;
    try {
      record = await enroll(mac, saved, false);
      isRenewalDue = false;
      renewals.reset();
    } catch (error) {
      if (state.session !== session) return;
      void log("local-computer:renew", { error: String(error) });
      isRenewalDue = enrollmentFailed(mac, error);
      if (isRenewalDue) resumeLater(renewals.next());
      // While the API can't be reached, this Mac goes on working with what it has.
      if (!isRenewalDue || !saved.gatewayURL) return;
    }
    if (state.session !== session) return;
    try {
      await configure(mac.folder, record);
    } catch (error) {
      enrollmentFailed(mac, error);
      return;
    }
    if (state.session === session) await daemon.start();
  };

  return {
    resume,
    // Runs at once, outside the serial queue, so that raising `session` reaches a pass that is
    // waiting. With the user cleared, `mine` no longer matches the owner's record, and `eject`
    // returns early while it does.
    signedOut() {
      state.session += 1;
      Object.assign(state, { user: "", unfinished: false, kept: undefined });
      forgetFailure(mac);
      cancelRetry();
      daemon.stop();
      void signOut.eject();
      mac.publish();
    },
  };
}

/** How long to wait before the next try, ever longer while they fail. */
function growingWait(): { readonly next: () => number; readonly reset: () => void } {
  let failures = 0;
  return {
    next() {
      // Waits 5, 10, 20 and 40 seconds; the fifth would be 80 and is cut to 60, as are those after
      // it.
      const waitMs = Math.min(longestRetryMs, firstRetryMs * 2 ** failures);
      failures += 1;
      return waitMs;
    },
    reset: () => void (failures = 0),
  };
}
