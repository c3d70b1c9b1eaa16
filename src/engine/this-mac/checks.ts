/*
 * Repeats questions about this Mac's setup for as long as somebody watches, and keeps the last
 * good answer. `watched` is the loop: it asks, reads the raw answer into a typed value, reports a
 * change and schedules the next question at a pace that depends on the value. `setupChecks` builds
 * its checks on that loop, and they share one log, clock and change callback.
 */
import type { Clock } from "~/packages/engine/clock.ts";
import type { Log } from "~/src/shared/log.ts";
import { messageOf } from "~/src/shared/message-of.ts";
import { listOf, oneOf, recordOf, textOf, wholeNumber } from "~/src/shared/unknown-values.ts";
import { keyOf } from "./key-of.ts";
import { agentStatuses, type AgentStatus, type ThisMac } from "./state.ts";
import { asked } from "./zmd.ts";

/** Something that is looked up again and again while anybody watches. */
export interface Watched<Value> {
  /** The last good answer. */
  readonly current: () => Value | undefined;
  /**
   * True when the latest answer couldn't be read; `current` then still holds the one before.
   */
  readonly failing: () => boolean;
  /** Looks at once, when anybody watches. */
  readonly refresh: () => void;
  /** The result ends it. */
  readonly watch: () => () => void;
}

interface WatchedOptions<Value> {
  /**
   * May reject: the error then becomes an answer of its own, `{ error }`, and goes through `read`
   * like the others.
   */
  readonly ask: () => Promise<unknown>;
  /** Undefined for an answer that says nothing. */
  readonly read: (answer: unknown) => Value | undefined;
  /**
   * Gets the last good value, even right after a failure, and undefined before there was one.
   */
  readonly nextMs: (current: Value | undefined) => number;
  /** The log event of a failure. */
  readonly event: string;
  readonly log: Log;
  readonly clock: Clock;
  /**
   * Called when the value changes or when failing begins or ends, not for each answer.
   */
  readonly changed: () => void;
}

export function watched<Value>(options: WatchedOptions<Value>): Watched<Value> {
  const { ask, read, nextMs, event, log, clock, changed } = options;
  let current: Value | undefined;
  let isFailing = false;
  let watchers = 0;
  // "running" has a question open, "waiting" has the next one scheduled, and "idle" has neither.
  // Only leaving "idle" or "waiting" starts a question, so two are never open at once.
  let phase: "idle" | "running" | "waiting" = "idle";
  let isAskedAgain = false;
  let cancelWait = () => {};

  const check = async (): Promise<void> => {
    phase = "running";
    const answer = await ask().catch((error: unknown) => ({
      error: messageOf(error),
    }));
    const value = read(answer);
    if (value === undefined) void log(event, recordOf(answer));
    // Values are compared by key, since each answer may be a new object. A second failure in a row
    // changes nothing.
    const hasChanged =
      isFailing !== (value === undefined) || (value !== undefined && keyOf(value) !== keyOf(current));
    isFailing = value === undefined;
    current = value ?? current;
    if (hasChanged) changed();
    if (watchers > 0) {
      phase = "waiting";
      // A refresh that came during the question makes the wait 0, so the fresh answer doesn't wait
      // out the usual pace.
      cancelWait = clock.after(isAskedAgain ? 0 : nextMs(current), () => void check());
    } else phase = "idle";
    // Dropped even when nobody watches anymore, so the next watcher doesn't inherit an old
    // refresh.
    isAskedAgain = false;
  };

  return {
    current: () => current,
    failing: () => isFailing,
    refresh() {
      // The open question may have been answered from before the refresh, so another follows it.
      // Several refreshes set the same flag and fold into one.
      if (phase === "running") isAskedAgain = true;
      if (phase !== "waiting") return;
      cancelWait();
      void check();
    },
    watch() {
      watchers += 1;
      if (phase === "idle") void check();
      // To be called once for each `watch`, because every call lowers the count.
      return () => {
        watchers -= 1;
        // A question that is still open finds no watchers when it ends and turns idle by itself.
        if (watchers > 0 || phase !== "waiting") return;
        cancelWait();
        phase = "idle";
      };
    },
  };
}

const driveExtensions = ["on", "off", "missing"] as const;
type DriveExtension = (typeof driveExtensions)[number];

const toolsStates = ["ready", "missing", "installing", "failed"] as const;

export interface Tools {
  readonly state: (typeof toolsStates)[number];
  readonly message: string;
  readonly done: bigint;
  readonly total: bigint;
  readonly size: bigint;
  readonly packages: readonly { readonly name: string; readonly version: string }[];
}

export interface SetupChecks {
  readonly driveExtension: Watched<DriveExtension>;
  readonly toolbox: Watched<Tools>;
  /** Only where the app may register an agent. */
  readonly backgroundAgent: Watched<AgentStatus> | undefined;
}

/** What this Mac still needs before it can work. */
export function setupChecks(mac: ThisMac, approved: () => Promise<AgentStatus | undefined>): SetupChecks {
  const common = { log: mac.log, clock: mac.clock, changed: mac.publish };
  return {
    driveExtension: watched({
      ...common,
      ask: () => asked(mac, ["--drive-extension"], 20_000),
      read: (answer) => oneOf(driveExtensions, recordOf(answer)["extension"]),
      // Every 2 seconds until the extension is on, then every 30.
      nextMs: (current) => (current === "on" ? 30_000 : 2000),
      event: "local-computer:extension",
    }),
    toolbox: watched({
      ...common,
      ask: () => asked(mac, ["--toolbox", "--support-dir", mac.folder], 10_000),
      read: toolsFrom,
      // Each second during an installation, each minute once ready, and every 5 seconds otherwise,
      // also before the first good answer.
      nextMs: (current) =>
        current?.state === "installing" ? 1000 : current?.state === "ready" ? 60_000 : 5000,
      event: "local-computer:tools",
    }),
    backgroundAgent:
      mac.agent &&
      watched({
        ...common,
        // Asking does more than look: on a changed status, `approved` also lets the agent take
        // over. The record gives the status the same shape as a failure.
        ask: async () => ({ agent: await approved() }),
        read: (answer) => oneOf(agentStatuses, recordOf(answer)["agent"]),
        nextMs: (current) => (current === "enabled" ? 30_000 : 2000),
        event: "local-computer:agent",
      }),
  };
}

function toolsFrom(answer: unknown): Tools | undefined {
  const { state, message, done, total, size, packages } = recordOf(answer);
  // An unknown state makes the whole answer unreadable, so it counts as a failure and the last
  // good tools stay.
  const word = oneOf(toolsStates, state);
  return (
    word && {
      state: word,
      message: textOf(message),
      done: wholeNumber(done),
      total: wholeNumber(total),
      size: wholeNumber(size),
      packages: listOf(packages)
        .map(recordOf)
        .map(({ name, version }) => ({ name: textOf(name), version: textOf(version) })),
    }
  );
}
