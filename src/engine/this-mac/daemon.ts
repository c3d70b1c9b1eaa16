import { rm } from "node:fs/promises";
import { backgroundAgent, type BackgroundAgent } from "./background-agent.ts";
import type { Following } from "./following.ts";
import { background, type ThisMac } from "./state.ts";
import { endChild, endOf, gone } from "./zmd.ts";

export interface Daemon extends BackgroundAgent {
  /** Makes the daemon run: as the background agent where there is one, else as a child. */
  readonly start: () => Promise<void>;
  /** Ends the child, without waiting for it. */
  readonly stop: () => void;
  /** Ends the daemon however it runs, and waits for its end. */
  readonly halt: () => Promise<void>;
  /** Asks the running daemon to restart, for which it ejects the drive first. */
  readonly requestRestart: () => Promise<void>;
  /** The same where nothing depends on it. */
  readonly restartZmd: () => Promise<void>;
}

const longestRestartMs = 30_000;
/** A child that ran for so long stopped for a reason of its own. */
const steadyMs = 60_000;
const haltMs = 30_000;

/** Keeps the daemon running. */
export function runDaemon(mac: ThisMac, files: Following): Daemon {
  const { state, clock, log } = mac;
  const agent = backgroundAgent(mac, files, { start, stopChild, restart: requestRestart });
  let restarts = 0;
  let cancelRestart = () => {};

  async function start(): Promise<void> {
    state.wanted = true;
    cancelRestart();
    if (state.updating) return;
    await rm(mac.signedOutMark, { force: true });
    state.leftForSignIn = undefined;
    if (background(mac)) {
      state.halted = false;
      state.stopped = "";
      await agent.adopt();
      mac.publish();
    }
    // Checked again: launchd may not know the agent, the person may have signed out, or an update may have begun.
    if (!background(mac) && state.wanted && !state.updating && !state.child) spawnChild();
  }

  function spawnChild(): void {
    const { ZUMO_FILESYSTEM_HOST: _, ...environment } = process.env;
    const child = mac.spawn(
      mac.zmd,
      ["--desktop", "--support-dir", mac.folder, "--log-dir", mac.logs, "--lifeline"],
      // The daemon ends when this pipe does, however this process ended.
      { stdio: ["pipe", "ignore", "ignore"], env: environment },
    );
    const startedAt = clock.now();
    state.child = child;
    child.stdin.on("error", () => {});
    child.once("spawn", () => {
      void log("zmd:spawn", { pid: child.pid });
      state.stopped = "";
      files.follow();
      mac.publish();
    });
    void endOf(child, "exit").then((reason) => {
      if (state.child !== child) return;
      state.child = undefined;
      if (!background(mac)) files.unfollow();
      void log("zmd:exit", { reason });
      if (state.wanted && !state.updating) {
        state.stopped = `Zumo’s runtime on this Mac stopped (${reason}). Starting it again…`;
        if (clock.now() - startedAt > steadyMs) restarts = 0;
        cancelRestart = clock.after(Math.min(longestRestartMs, 1000 * 2 ** restarts), () => void start());
        restarts += 1;
      }
      mac.publish();
    });
    mac.publish();
  }

  function stop(): void {
    state.wanted = false;
    cancelRestart();
    state.child?.kill("SIGTERM");
  }

  async function stopChild(): Promise<void> {
    const { child } = state;
    stop();
    if (child) await endChild(child, clock);
  }

  async function requestRestart(): Promise<void> {
    await mac.run(mac.zmd, ["--request-restart", "--state-dir", mac.folder], { timeoutMs: 10_000 });
  }

  return {
    ...agent,
    start,
    stop,
    requestRestart,
    async halt() {
      await stopChild();
      if (!background(mac)) return;
      state.halted = true;
      const pid = state.status?.pid;
      await agent.kill();
      if (pid !== undefined) await gone(mac, pid, haltMs);
      files.unfollow();
      mac.publish();
    },
    restartZmd: () =>
      requestRestart().catch((error: unknown) => log("zmd:restart", { error: String(error) })),
  };
}
