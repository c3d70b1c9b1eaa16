/*
 * Runs the daemon through launchd and moves it between the agent and a child of the app. What
 * macOS and launchd answer is kept in `mac.state`, and `takeOver`, `adopt` and `handOver` decide
 * from that who runs the daemon. `approved`, `lookAgain` and `setBackground` enter `mac.serial`
 * themselves; the other members don't, and `setBackground` already holds it when it calls
 * `handOver`.
 */
import { join } from "node:path";
import { Code, ConnectError } from "@connectrpc/connect";
import { LocalComputerBackground } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { exists } from "~/src/shared/exists.ts";
import type { ToolOutput } from "~/src/shared/tools.ts";
import { oneOf } from "~/src/shared/unknown-values.ts";
import { backgroundOf, eligible } from "./computer-message.ts";
import { precondition } from "./failures.ts";
import type { Following } from "./following.ts";
import { configurationFile } from "./registration.ts";
import { agentPid, agentStatuses, type AgentStatus, background, mine, type ThisMac } from "./state.ts";
import { gone } from "./zmd.ts";

/** The daemon as an agent of macOS, which runs it even when the app doesn't. */
export interface BackgroundAgent {
  /** Asks macOS for the agent's status; true when it changed. */
  readonly refreshStatus: () => Promise<boolean>;
  /**
   * Takes up the agent's daemon: wakes it, follows it and sees to it that it is this build's. Where launchd doesn't know
   * the agent, `background` says so from then on.
   */
  readonly adopt: () => Promise<void>;
  /** Where the agent is to run the daemon, it does so in place of a child. */
  readonly takeOver: () => Promise<void>;
  /** The status now. An agent that was allowed in System Settings takes over. */
  readonly approved: () => Promise<AgentStatus | undefined>;
  /** Looks for what macOS changed meanwhile. */
  readonly lookAgain: () => void;
  /**
   * Registers the agent or takes it off, then starts the daemon again if this Mac is still to be
   * connected. Refuses during an update and where the app has no agent.
   */
  readonly handOver: (enabled: boolean) => Promise<void>;
  /**
   * Turns the background on or off and returns where it stands afterwards, which is unspecified
   * where the app has no agent.
   */
  readonly setBackground: (enabled: boolean) => Promise<LocalComputerBackground>;
  /**
   * A failure to wake the agent comes back as an answer, not as a rejection.
   */
  readonly kickstart: () => Promise<Kickstart>;
  /**
   * Sends SIGTERM through launchd; a failure is logged and not passed on.
   */
  readonly kill: () => Promise<void>;
}

/** How launchd answers who wakes the agent. */
type Kickstart = "started" | "failed" | "unknown";

/**
 * How the daemon is started and stopped, lent by the caller. `takeOver` calls `start` with the
 * agent in charge too, so it isn't only for a child.
 */
interface Child {
  readonly start: () => Promise<void>;
  readonly stopChild: () => Promise<void>;
  readonly restart: () => Promise<void>;
}

/**
 * The least time between two probes, however often `lookAgain` is called.
 */
const reprobeMs = 30_000;
const handOverMs = 30_000;
const notReadyMs = 1000;

export function backgroundAgent(
  mac: ThisMac,
  files: Following,
  { start, stopChild, restart }: Child,
): BackgroundAgent {
  const { state, log } = mac;
  // launchd's name for an agent in a user's login session: user 501 gives `gui/501/`, then the
  // app's id and `.zmd`.
  const label = `gui/${process.getuid?.()}/${mac.appId}.zmd`;
  let adopting: Promise<void> | undefined;
  // Set once the daemon's version was looked at and, where needed, a restart succeeded. Later
  // adoptions still wake the agent but skip that.
  let isAdopted = false;
  // Limits taking the agent off and registering it anew to a single try for this object.
  let isReloaded = false;
  // Lets the first probe through, whatever the clock says.
  let probedAt = -Infinity;
  let isLooking = false;

  const launchctl = (...args: readonly string[]): Promise<ToolOutput> =>
    mac.run("/bin/launchctl", args, { timeoutMs: 10_000 });

  const kickstart = (): Promise<Kickstart> =>
    launchctl("kickstart", label).then(
      () => "started",
      (error: unknown) => {
        void log("zmd:kickstart", { error: String(error) });
        // An error without `stderr` turns into the text "undefined", which doesn't match, so it
        // counts as "failed".
        const isUnknown = String((error as Partial<ToolOutput>).stderr).includes("Could not find service");
        return isUnknown ? "unknown" : "failed";
      },
    );

  // True registers the agent, false takes it off, and nothing just asks. Whoever passes a change
  // has checked `mac.agent` first. An answer that isn't a known status throws and leaves
  // `state.agent` as it was.
  const takeStatus = async (change?: boolean): Promise<void> => {
    const answer = await mac.agent!(change);
    const status = oneOf(agentStatuses, answer);
    if (!status) throw new Error(`macOS gave no status of the background agent: ${answer}`);
    state.agent = status;
  };

  /** Right after an agent was taken off, macOS may not take it again yet. */
  const register = async (): Promise<void> => {
    await takeStatus(true).catch(() => {});
    // The status decides here, not whether the call threw. Waiting for approval counts as
    // registered. Otherwise a second try follows after a second, and its error reaches the caller.
    if (state.agent === "enabled" || state.agent === "requires-approval") return;
    await mac.sleep(notReadyMs);
    await takeStatus(true);
  };

  /** Wakes the agent. What launchd lost, or can't start, it reads anew only once that was taken off, which is tried once. */
  const wake = async (): Promise<Kickstart> => {
    const answer = await kickstart();
    if (answer === "started" || isReloaded || !mac.agent) return answer;
    await files.readStatus();
    // The daemon has a process although the kickstart failed, so the registration is left alone.
    if (answer === "failed" && agentPid(mac) !== undefined) return answer;
    isReloaded = true;
    await takeStatus(false).catch(() => {});
    await register().catch(() => {});
    // If the agent isn't in charge after the new registration, there is nothing to wake and the
    // first answer stands.
    return background(mac) ? kickstart() : answer;
  };

  const reconcile = async (): Promise<void> => {
    // There is nothing for the agent to run.
    if (!(await exists(join(mac.folder, configurationFile)))) return;
    files.follow();
    // Still unknown after the reload that `wake` may have tried. `reprobe` clears the mark once
    // launchd knows the agent again.
    if ((await wake()) === "unknown") {
      state.unloaded = true;
      void log("zmd:unloaded");
      mac.publish();
      return;
    }
    if (isAdopted || !background(mac)) return;
    await files.readStatus();
    // Without a running process the version is empty, which skips the restart. For build 90,
    // "1.4.0+88" is restarted, while "1.4.0+90" and a plain "1.4.0" are left running.
    const version = agentPid(mac) === undefined ? "" : (state.status?.version ?? "");
    if (version.includes("+") && !version.endsWith(`+${mac.build}`)) {
      void log("zmd:outdated", { version, build: mac.build });
      try {
        await restart();
      } catch (error) {
        void log("zmd:restart", { error: String(error) });
        // `isAdopted` stays false, so the next adoption tries the restart again.
        return;
      }
    }
    isAdopted = true;
  };

  // Calls during a run share its promise. It is cleared when the run settles, so a later call
  // looks afresh.
  const adopt = (): Promise<void> =>
    (adopting ??= reconcile().finally(() => {
      adopting = undefined;
    }));

  const takeOver = async (): Promise<void> => {
    if (!background(mac)) return;
    // Read before `stopChild`, so the choice below doesn't depend on what stopping does to the
    // state.
    const { wanted } = state;
    if (state.child) await stopChild();
    if (wanted) await start();
    else if (!state.halted && !state.displaced && !state.removed) await adopt();
  };

  // Also false when the question failed, as the known status is then kept.
  const refreshStatus = async (): Promise<boolean> => {
    const known = state.agent;
    await takeStatus().catch((error: unknown) => log("zmd:agent", { error: String(error) }));
    if (state.agent === known) return false;
    void log("zmd:agent", { agent: state.agent });
    return true;
  };

  const askAgain = async (): Promise<AgentStatus | undefined> => {
    if (!(await refreshStatus())) return state.agent;
    // A new status outdates the finding that launchd had lost the agent. It is cleared before
    // `takeOver` asks whether the agent is in charge.
    state.unloaded = false;
    await takeOver();
    mac.publish();
    return state.agent;
  };

  const reprobe = async (): Promise<void> => {
    if (!state.unloaded || mac.clock.now() - probedAt < reprobeMs) return;
    // Noted before the answer, so a probe that finds nothing also starts the 30 seconds.
    probedAt = mac.clock.now();
    const isLoaded = await launchctl("print", label).then(
      () => true,
      () => false,
    );
    if (!isLoaded) return;
    void log("zmd:reloaded");
    state.unloaded = false;
    await takeOver();
    mac.publish();
  };

  const handOver = async (enabled: boolean): Promise<void> => {
    if (state.updating) throw precondition("Zumo is updating. Try again once it has restarted.");
    if (!mac.agent)
      throw precondition("Only Zumo in your Applications folder can keep this Mac connected after it quits.");
    // Taken before the change, because afterwards the agent is no longer in charge and its process
    // couldn't be told from the state.
    const pid = background(mac) ? state.status?.pid : undefined;
    // The child ends before the agent is registered, so that two daemons don't run side by side.
    if (enabled) await stopChild();
    try {
      await (enabled ? register() : takeStatus(false));
      state.unloaded = false;
    } finally {
      void log("zmd:background", { enabled, agent: state.agent });
      // The agent's daemon gets time to go before `start` below. This is skipped when the agent
      // couldn't be taken off.
      if (!enabled && pid !== undefined && !background(mac)) await gone(mac, pid, handOverMs);
      const isOurs = mine(mac, state.saved) && !!state.saved.gatewayURL;
      // Being in `finally`, this also brings the daemon back when registering failed after the
      // child was stopped.
      if (state.user && isOurs && !state.displaced && !state.removed) await start();
      mac.publish();
    }
  };

  return {
    refreshStatus,
    adopt,
    takeOver,
    handOver,
    kickstart,
    kill: () =>
      launchctl("kill", "SIGTERM", label).then(
        () => {},
        (error: unknown) => log("zmd:halt", { error: String(error) }),
      ),
    approved: () => mac.serial(askAgain),
    lookAgain() {
      // Three things are worth a look: an approval that is awaited, an agent launchd lost, and a
      // child that still runs although the agent is in charge.
      const mayHaveChanged =
        state.agent === "requires-approval" || state.unloaded || (background(mac) && !!state.child);
      if (isLooking || !mayHaveChanged) return;
      isLooking = true;
      void mac
        .serial(async () => {
          // The state is read again inside `mac.serial`, since it may have changed before this
          // turn came.
          if (state.agent === "requires-approval") await askAgain();
          await reprobe();
          if (state.child) await takeOver();
        })
        .finally(() => {
          isLooking = false;
        });
    },
    setBackground: (enabled) =>
      mac.serial(async () => {
        if (!mac.agent) return LocalComputerBackground.UNSPECIFIED;
        // Without a configuration there is no connection to check yet, so the background may be
        // turned on beforehand.
        const isNew = !(await exists(join(mac.folder, configurationFile)));
        if (enabled && !isNew && (!eligible(mac) || state.displaced))
          throw precondition("Connect this Mac here before keeping it working after Zumo quits.");
        // Turning on is skipped when the agent is in charge or awaits approval. Turning off is
        // carried out each time.
        if (!enabled || (!background(mac) && state.agent !== "requires-approval")) await handOver(enabled);
        const now = backgroundOf(mac);
        // Registering can end without an error and still leave the agent off, which the caller
        // must hear of.
        if (enabled && now === LocalComputerBackground.OFF)
          throw new ConnectError(
            "Zumo couldn’t ask macOS to keep it working in the background. Try again.",
            Code.Unavailable,
          );
        return now;
      }),
  };
}
