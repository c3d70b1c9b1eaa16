/*
 * Brings the daemon to a point where an update can go ahead: no sign-out pending, work finished
 * and drive ejected. holdForUpdate first blocks new starts through state.updating, waits for a
 * running sign-out, wakes a sleeping agent if need be, and then asks for a restart and follows the
 * status file. Any failure is thrown with a text for people and leaves state.updating set until
 * releaseHold is called. The daemon may be a child of this process or a background agent, and the
 * two count as ready in different ways.
 */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { alive } from "~/src/shared/alive.ts";
import { exists } from "~/src/shared/exists.ts";
import type { Daemon } from "./daemon.ts";
import type { Following } from "./following.ts";
import type { SignOut } from "./sign-out.ts";
import { agentPid, background, type ThisMac } from "./state.ts";
import { readJson, updateStatusFrom } from "./status-files.ts";
import { hasEnded } from "./zmd.ts";

export interface UpdateHold {
  /** Lets the daemon finish its work and eject the drive; `note` tells the current step. */
  readonly holdForUpdate: (note: (text: string) => void) => Promise<void>;
  readonly releaseHold: () => void;
}

const pollMs = 250;
const agentStartMs = 20_000;

/**
 * The loop in holdForUpdate relies on the prefix "restart_" that these steps share; a step without
 * a text here passes without a note.
 */
const updateNotes: Readonly<Record<string, string>> = {
  restart_deferred: "Waiting for work on this Mac to finish. New work waits until Zumo restarts.",
  restart_ejecting: "Ejecting the drive…",
  restart_ready: "Restarting Zumo…",
};

const inUse =
  "Zumo couldn’t eject the drive while something on this Mac uses it. Close what has files open in ~/Zumo and try again.";

/** Readies the daemon for an update, which replaces the bundle that holds it. */
export function updateHold(mac: ThisMac, daemon: Daemon, files: Following, signOut: SignOut): UpdateHold {
  const { state, log } = mac;
  const statusFile = join(mac.folder, "updates/status.json");

  const finishEject = async (note: (text: string) => void): Promise<void> => {
    const child = state.signingOut?.child;
    if (child) {
      note("Waiting for this Mac’s changes to upload, then ejecting the drive…");
      // Ends when the sign-out is over, has another child or has met an error. If a sign-out is
      // still pending after that, the update is refused.
      while (state.signingOut?.child === child && !state.signingOut.left.error) await mac.sleep(pollMs);
    }
    if (state.signingOut) throw new Error(inUse);
  };

  /** An enabled agent may only be asleep. */
  const wakeAgent = async (): Promise<void> => {
    await daemon.kickstart();
    const end = mac.clock.now() + agentStartMs;
    // With a look every 250 ms, 20 seconds allow about 80. The status is read anew each time
    // before the agent's pid is asked for again.
    while (agentPid(mac) === undefined && mac.clock.now() < end) {
      await mac.sleep(pollMs);
      await files.readStatus();
    }
    if (agentPid(mac) !== undefined) return;
    const status = await readFile(statusFile, "utf8").catch(() => "");
    void log("zmd:unstarted", { status: status.slice(0, 1000) });
    throw new Error(
      "Zumo’s runtime on this Mac didn’t start, so the update can’t wait for its work. Turn Keep Connected After Quitting off and on in the menu bar, then try again.",
    );
  };

  return {
    async holdForUpdate(note) {
      // Set from within the queue, so that tasks already waiting there finish before the hold
      // counts.
      await mac.serial(async () => {
        state.updating = true;
      });
      await finishEject(note);
      const { child } = state;
      if (!child && background(mac) && !state.halted && agentPid(mac) === undefined) await wakeAgent();
      const pid = child?.pid ?? agentPid(mac);
      // No daemon runs, so there is nothing to wait for.
      if (pid === undefined) return;

      try {
        await daemon.requestRestart();
      } catch (error) {
        void log("zmd:restart", { error: String(error) });
        throw new Error("Zumo’s runtime on this Mac didn’t take the request to restart. Try again.", {
          cause: error,
        });
      }
      let step = "";
      for (let hasBegun = false; ; await mac.sleep(pollMs)) {
        // Before the status: a daemon may write its last one and end between the two looks, which is a good end.
        const isGone = child ? hasEnded(child) : !alive(pid);
        const status = updateStatusFrom(await readJson(statusFile));
        // A status file that is just being written can't be read, and the last step still counts.
        if (status) step = status.pid === pid ? status.state : "";
        const text = updateNotes[step];
        if (text !== undefined) note(text);
        // Until the first restart step shows, the file may still hold a state from before the
        // request, which mustn't be taken for a refusal.
        hasBegun ||= step.startsWith("restart_");
        // A child of this process has to be gone, while an agent has to be still alive. An agent
        // that is ready but gone falls through to the error below.
        if (step === "restart_ready" && isGone === !!child) return;
        if (isGone)
          throw new Error("Zumo’s runtime on this Mac stopped before it ejected the drive. Try again.");
        // Going from "restart_ejecting" back to a state without the prefix means that the daemon
        // gave up the restart.
        if (hasBegun && !step.startsWith("restart_")) throw new Error(inUse);
      }
    },

    releaseHold() {
      state.updating = false;
      // In background mode the daemon isn't started from here.
      if (state.wanted && !background(mac)) void daemon.start();
      // The mark on disk outlives the hold, so a sign-out that isn't finished goes on with its
      // eject.
      void exists(mac.signedOutMark).then((isSignedOut) => (isSignedOut ? signOut.eject() : undefined));
    },
  };
}
