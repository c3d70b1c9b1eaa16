import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { AppUpdatePhase, type AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import type { Clock } from "~/packages/engine/clock.ts";
import { type Choice, chooseRelease, parseFeed } from "~/src/shared/feed.ts";
import { messageOf } from "~/src/shared/message-of.ts";
import { removeAll } from "~/src/shared/remove-all.ts";
import { compareVersions } from "~/src/shared/versions.ts";
import { archives } from "./archives.ts";
import { keptId } from "./install-id.ts";
import { type InstallSteps, installUpdate } from "./update-install.ts";
import { updateState } from "./update-state.ts";

const firstCheckMs = 10_000;
const checkIntervalMs = 4 * 60 * 60_000;
const firstRetryMs = 5 * 60_000;
const feedLimitMs = 30_000;

interface UpdateOptions extends InstallSteps {
  /** The release feed; empty when this build does not update itself. */
  readonly feed: string;
  /** The API's origin. A feed there is for signed-in people only. */
  readonly api: string;
  readonly fetch: typeof fetch;
  /** The headers of a signed-in person's requests. */
  readonly session: () => Promise<Headers>;
  readonly version: string;
  readonly build: string;
  readonly os: string;
  readonly data: string;
  /** Folder of the downloads. */
  readonly cache: string;
  readonly ready: (ready: boolean) => void;
  readonly clock: Clock;
}

interface AppUpdates {
  readonly service: ServiceImpl<typeof AppUpdateService>;
  /** The API refused this build as too old. */
  readonly refused: () => void;
  readonly signedIn: () => void;
}

/** Keeps the app up to date: finds and downloads updates by itself, installs them when the person asks. */
export function appUpdates(options: UpdateOptions): AppUpdates {
  const { feed, log, clock } = options;
  const signedInFeed = feed !== "" && new URL(feed).origin === options.api;
  // Tells this installation from others in staged rollouts.
  const installation = keptId(options.data, "installation-id");
  const started = Promise.all([installation, feed && removeOlder(options.cache, options.build)]);
  started.catch(() => {});
  const fetchArchive = archives({
    cache: options.cache,
    fetch: options.fetch,
    headers: requestHeaders,
    signedIn: signedInFeed,
    clock,
    log,
  });

  const state = updateState(options.ready, clock);
  /** What the check that runs offers, once it knows. */
  let deciding: Promise<unknown> | undefined;
  const checked = { ordinary: false, refused: false };
  let triedBuild = "";
  let retryDelayMs = firstRetryMs;
  let cancelRetry = () => {};

  if (feed) {
    clock.after(firstCheckMs, check);
    clock.after(checkIntervalMs, checkRegularly);
  }

  function checkRegularly(): void {
    clock.after(checkIntervalMs, checkRegularly);
    check();
  }

  function check({ refused = false, asked = false } = {}): void {
    if (deciding || state.isInstalling) return;
    const first = refused ? !checked.refused : !checked.ordinary && !checked.refused;
    if (!state.shown().phase && (asked || first)) state.show({ phase: AppUpdatePhase.CHECKING });
    cancelRetry();
    const decision = decide();
    deciding = decision;
    void decision
      .then((choice) => choice && prepare(choice, refused))
      .then(
        () => (retryDelayMs = firstRetryMs),
        (error: unknown) => {
          void log("update:check", { error: messageOf(error) });
          if (!state.isInstalling)
            state.show(state.waiting ? { ...state.shown(), phase: AppUpdatePhase.READY } : {});
          cancelRetry = clock.after(retryDelayMs, check);
          retryDelayMs = Math.min(2 * retryDelayMs, checkIntervalMs);
        },
      )
      .finally(() => {
        deciding = undefined;
        checked[refused ? "refused" : "ordinary"] = true;
      });
  }

  /** Reads the feed, and gives up what it no longer offers. Nothing is left to do without a result. */
  async function decide(): Promise<Choice | undefined> {
    const choice = await choose();
    if (state.isInstalling) return undefined;
    if (!choice) {
      if (state.waiting) void log("update:withdrawn", { build: state.waiting.release.build });
      state.waiting = undefined;
      await removeAll(options.cache);
      state.show({});
    } else if (state.waiting?.release.build !== choice.release.build) {
      state.waiting = undefined;
      state.show({ phase: AppUpdatePhase.DOWNLOADING, version: choice.release.version });
    }
    return choice;
  }

  /** Downloads a release unless it waits already. */
  async function prepare({ release, forced }: Choice, refused: boolean): Promise<void> {
    const { version, build } = release;
    if (state.isInstalling) return;
    if (!state.waiting) {
      state.waiting = { release, archive: await fetchArchive(release) };
      void log("update:ready", { build, forced });
    }
    const { error } = state.shown();
    state.show({ phase: AppUpdatePhase.READY, version, ...(error && { error }) });
    // The API goes on refusing this build: one failed install must not be repeated with every refusal.
    if (!forced || (refused && triedBuild === build)) return;
    triedBuild = build;
    void install();
  }

  async function install(): Promise<void> {
    if (state.isInstalling) return;
    await installUpdate(state, options, choose);
    // It was withdrawn: perhaps another one is offered.
    if (!state.waiting) check();
  }

  /** The release this installation is offered now. */
  async function choose(): Promise<Choice | undefined> {
    const [id] = await started;
    const response = await options.fetch(feed, {
      headers: await requestHeaders(),
      cache: "no-store",
      redirect: "error",
      signal: AbortSignal.timeout(feedLimitMs),
    });
    if (!response.ok) throw new Error(`the feed answered ${response.status}`);
    const parsed = parseFeed(await response.text(), feed);
    if (!parsed) throw new Error("the feed isn't one this build reads");
    return chooseRelease(parsed, { build: options.build, os: options.os, installation: id });
  }

  async function requestHeaders(): Promise<Headers> {
    if (!signedInFeed)
      return new Headers({ "User-Agent": `Zumo-Desktop/${options.version}+${options.build}` });
    const headers = await options.session();
    if (!headers.has("Authorization")) throw new Error("signed out, and the feed is for signed-in staff");
    return headers;
  }

  return {
    service: {
      async *watchAppUpdate(_, { signal }) {
        while (!signal.aborted) {
          const sent = state.shown();
          yield { update: sent };
          if (state.shown() === sent && !signal.aborted) await state.changed(signal);
        }
      },
      async checkAppUpdate() {
        if (!feed) throw new ConnectError("This build doesn’t update itself.", Code.FailedPrecondition);
        check({ asked: true });
        try {
          await deciding;
        } catch {
          throw new ConnectError("Zumo couldn’t check for updates.", Code.Unavailable);
        }
        return { update: state.shown() };
      },
      installAppUpdate() {
        if (!state.waiting) throw new ConnectError("No update is ready to install.", Code.FailedPrecondition);
        void install();
        return {};
      },
    },
    refused() {
      if (feed) check({ refused: true });
    },
    signedIn() {
      if (signedInFeed) check();
    },
  };
}

/** Removes the downloads of builds that this one has caught up with, and whatever else lies among them. */
async function removeOlder(cache: string, build: string): Promise<void> {
  for (const name of await readdir(cache).catch(() => []))
    if (compareVersions(name, build) <= 0) await removeAll(join(cache, name)).catch(() => {});
}
