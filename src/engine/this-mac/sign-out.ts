/*
 * Ejects the drive of somebody who signed out by running `zmd --sign-out` as a child, and shows
 * its progress in `state.signingOut`. An eject leaves a mark on disk, halts the daemon and starts
 * the child; the child's output updates the progress, and its end either clears the state or books
 * another try. `keepDrive` breaks this off by clearing `state.signingOut`, from which callbacks of
 * the old child see that they no longer count.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { exists } from "~/src/shared/exists.ts";
import { recordOf, textOf, wholeNumber } from "~/src/shared/unknown-values.ts";
import type { Daemon } from "./daemon.ts";
import { registrationFile } from "./registration.ts";
import { mine, type SignOutEject, type SignOutProgress, type ThisMac } from "./state.ts";
import { endChild, endOf, hasEnded } from "./zmd.ts";

export interface SignOut {
  /** Uploads what is left on the drive of whoever signed out, then ejects it. */
  readonly eject: () => Promise<void>;
  /** The drive's owner is back: the eject ends. */
  readonly keepDrive: () => Promise<void>;
}

const tryAgainMs = 30_000;
const loggedCharacters = 1000;

const busyText =
  "Zumo couldn’t eject the Zumo drive while something on this Mac uses it. Close what has files open in ~/Zumo, and Zumo tries again…";
const failedText = "Zumo couldn’t eject the Zumo drive. Zumo tries again…";
const stoppedText = "Zumo’s runtime on this Mac stopped before it ejected the drive. Zumo tries again…";

const nothingKnown: SignOutProgress = {
  pending: 0n,
  failing: false,
  ejecting: false,
  kept: false,
  storageFull: false,
  error: "",
};

export function signOutEject(mac: ThisMac, daemon: Daemon): SignOut {
  const { state, log } = mac;
  let cancelRetry = () => {};

  // Nothing is left to do once the enrollment's owner is signed in, and nothing may start while an
  // update is installed.
  const isOver = () => mine(mac, state.saved) || state.updating;

  const eject = async (): Promise<void> => {
    cancelRetry();
    if (isOver() || state.signingOut?.child || !(await mac.whenAvailable())) return;
    if (!(await exists(join(mac.folder, registrationFile)))) return;
    // A second try keeps the progress and error of the first, so the person goes on seeing why it
    // is taking long.
    state.signingOut ??= { child: undefined, left: nothingKnown };
    mac.publish();
    try {
      // Written before the daemon is halted: if the app quits from here on, `resume` finds the
      // mark at the next start and ejects then.
      await writeFile(mac.signedOutMark, "", { mode: 0o600 });
      await daemon.halt();
    } catch (error) {
      void log("zmd:sign-out", { error: String(error) });
    }
    // Asked again, because the owner or an update may have come during the waits above.
    if (!isOver()) run();
  };

  const run = (): void => {
    const child = mac.spawn(mac.zmd, ["--sign-out", "--support-dir", mac.folder]);
    // The sign-out in progress, as long as it is still this child's; undefined after `keepDrive`
    // or once another child took over.
    const current = (): SignOutEject | undefined =>
      state.signingOut?.child === child ? state.signingOut : undefined;
    let isEjected = false;
    let failed = "";
    let complaint = "";
    state.signingOut = { child, left: state.signingOut?.left ?? nothingKnown };
    // An error event that nobody listens to would be thrown as an uncaught exception.
    child.stdin.on("error", () => {});
    createInterface({ input: child.stderr }).on("line", (line) => (complaint = line.trim() || complaint));
    createInterface({ input: child.stdout }).on("line", (line) => {
      const said = parseLine(line);
      if (said["ejected"] === true) isEjected = true;
      failed = textOf(said["error"]) || failed;
      const under = current();
      // Any line can report an eject or an error, but only one with a numeric `pending` replaces
      // the progress.
      if (!under || typeof said["pending"] !== "number") return;
      state.signingOut = { child, left: progressFrom(said, under.left.error) };
      mac.publish();
    });
    // The close event follows the end of the child's output, so its last lines still count.
    void endOf(child, "close").then((reason) => {
      const left = current()?.left;
      if (!left) return;
      const logged = complaint.slice(0, loggedCharacters);
      void log("zmd:signed-out", { ejected: isEjected, reason, failed, logged });
      if (isEjected) {
        state.signingOut = undefined;
        const { pending, kept, storageFull } = left;
        // Just these three values outlive the eject; the passing flags and the error start afresh.
        if (kept) state.leftForSignIn = { ...nothingKnown, pending, kept, storageFull };
      } else {
        // "busy" asks the person to close files, another error gives the general text, and an end
        // without a reported error says that the runtime stopped.
        const error = failed === "busy" ? busyText : failed ? failedText : stoppedText;
        // With `child` undefined, the retry 30 seconds later gets past the check for a running
        // child in `eject`.
        state.signingOut = { child: undefined, left: { ...left, ejecting: false, error } };
        cancelRetry = mac.clock.after(tryAgainMs, () => void mac.serial(eject));
      }
      mac.publish();
    });
  };

  return {
    eject: () => mac.serial(eject),
    async keepDrive() {
      cancelRetry();
      const child = state.signingOut?.child;
      // Cleared before the child is ended, so its end neither shows an error nor books a retry.
      state.signingOut = undefined;
      if (!child || hasEnded(child)) return;
      await endChild(child, mac.clock);
    },
  };
}

/**
 * `lastError` stays on show while a new try reports progress, until a line says the drive is busy
 * or the state is cleared.
 */
function progressFrom(said: Readonly<Record<string, unknown>>, lastError: string): SignOutProgress {
  return {
    pending: wholeNumber(said["pending"]),
    failing: said["failing"] === true,
    ejecting: said["ejecting"] === true,
    kept: said["kept"] === true,
    storageFull: said["storage_full"] === true,
    error: said["busy"] === true ? busyText : lastError,
  };
}

/** Lines that aren't JSON are for programmers. */
function parseLine(line: string): Readonly<Record<string, unknown>> {
  try {
    return recordOf(JSON.parse(line));
  } catch {
    // An empty record has none of the fields looked for, so such a line changes nothing.
    return {};
  }
}
