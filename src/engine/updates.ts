import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { AppUpdatePhase, type AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { abortableFetch } from "~/packages/engine/abortable-fetch.ts";
import { type Choice, chooseRelease, parseFeed, type Release } from "~/src/shared/feed.ts";
import type { Log } from "~/src/shared/log.ts";
import { compareVersions } from "~/src/shared/versions.ts";
import { archives } from "./archives.ts";
import { keptId } from "./install-id.ts";
import { clearUnpacked } from "./unpack.ts";

const firstCheckMs = 10_000;
const checkIntervalMs = 4 * 60 * 60_000;
const firstRetryMs = 5 * 60_000;
const stallMs = 60_000;
const feedLimitMs = 30_000;
const heartbeatMs = 10_000;

const notInstalled = "Zumo couldn’t install the update, so this version keeps running.";
const notVerified = "Zumo couldn’t verify the update, so this version keeps running.";

interface UpdateOptions {
  /** The release feed; empty when this build does not update itself. */
  readonly feed: string;
  /** The API's origin. A feed there is for signed-in people only. */
  readonly api: string;
  /** The headers of a signed-in person's requests. */
  readonly session: () => Promise<Headers>;
  readonly version: string;
  readonly build: string;
  readonly os: string;
  readonly data: string;
  /** Folder of the downloads. */
  readonly cache: string;
  readonly log: Log;
  /** Lets the daemon finish its work; the given function shows what it waits for. */
  readonly hold: (note: (text: string) => void) => Promise<void>;
  readonly release: () => void;
  /** Unpacks an archive and answers the verified bundle. */
  readonly stage: (archive: string) => Promise<string>;
  /** Replaces the running app. It only ever answers that this failed. */
  readonly install: (bundle: string) => Promise<unknown>;
  readonly ready: (ready: boolean) => void;
}

/** What people see of an update. */
interface Shown {
  readonly phase?: AppUpdatePhase;
  readonly version?: string;
  readonly note?: string;
  readonly error?: string;
  readonly restarting?: boolean;
}

export interface AppUpdates {
  readonly service: ServiceImpl<typeof AppUpdateService>;
  /** The API refused this build as too old. */
  readonly refused: () => void;
  readonly signedIn: () => void;
}

/** A failed install with the sentence that people read. */
class InstallFailure extends Error {
  constructor(
    readonly sentence: string,
    cause: unknown,
  ) {
    super(messageOf(cause), { cause });
  }
}

/** Keeps the app up to date: finds and downloads updates by itself, installs them when the person asks. */
export function appUpdates(options: UpdateOptions): AppUpdates {
  const { feed, log } = options;
  const signedInFeed = feed !== "" && new URL(feed).origin === options.api;
  // Tells this installation from others in staged rollouts.
  const installation = keptId(options.data, "installation-id");
  const started = Promise.all([installation, feed && removeOlder(options.cache, options.build)]);
  started.catch(() => {});
  const fetchArchive = archives({
    cache: options.cache,
    headers: requestHeaders,
    signedIn: signedInFeed,
    stallMs,
    log,
  });

  let shown: Shown = {};
  let waiting: { readonly release: Release; readonly archive: string } | undefined;
  /** The decision of the check that runs. */
  let deciding: Promise<void> | undefined;
  let installing = false;
  const checked = { ordinary: false, refused: false };
  let triedBuild = "";
  let retryDelayMs = firstRetryMs;
  let retry: NodeJS.Timeout | undefined;
  const watchers = new Set<() => void>();

  if (feed) {
    setTimeout(check, firstCheckMs);
    setInterval(check, checkIntervalMs);
  }

  function show(next: Shown): void {
    const waited = isWaiting(shown);
    shown = next;
    if (isWaiting(next) !== waited) options.ready(!waited);
    for (const wake of watchers) wake();
  }

  function check({ refused = false, asked = false } = {}): void {
    if (deciding || installing) return;
    const first = refused ? !checked.refused : !checked.ordinary && !checked.refused;
    if (!shown.phase && (asked || first)) show({ phase: AppUpdatePhase.CHECKING });
    clearTimeout(retry);
    deciding = new Promise<void>((decided, failed) => {
      runCheck(refused, decided)
        .then(
          () => (retryDelayMs = firstRetryMs),
          (error: unknown) => {
            void log("update:check", { error: messageOf(error) });
            if (!installing) show(waiting ? { ...shown, phase: AppUpdatePhase.READY } : {});
            failed(error);
            retry = setTimeout(check, retryDelayMs);
            retryDelayMs = Math.min(2 * retryDelayMs, checkIntervalMs);
          },
        )
        .finally(() => {
          deciding = undefined;
          checked[refused ? "refused" : "ordinary"] = true;
        });
    });
    deciding.catch(() => {});
  }

  async function runCheck(refused: boolean, decided: () => void): Promise<void> {
    const choice = await choose();
    if (installing) {
      decided();
      return;
    }
    if (!choice) {
      if (waiting) void log("update:withdrawn", { build: waiting.release.build });
      waiting = undefined;
      await rm(options.cache, { recursive: true, force: true });
      show({});
      decided();
      return;
    }
    const { release, forced } = choice;
    const { version, build } = release;
    if (waiting?.release.build !== build) {
      waiting = undefined;
      show({ phase: AppUpdatePhase.DOWNLOADING, version });
      decided();
      waiting = { release, archive: await fetchArchive(release) };
      void log("update:ready", { build, forced });
    }
    show({ phase: AppUpdatePhase.READY, version, ...(shown.error && { error: shown.error }) });
    decided();
    // The API goes on refusing this build: one failed install must not be repeated with every refusal.
    if (!forced || (refused && triedBuild === build)) return;
    triedBuild = build;
    void install();
  }

  /** The release this installation is offered now. */
  async function choose(): Promise<Choice | undefined> {
    const [id] = await started;
    const response = await abortableFetch(feed, {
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

  async function install(): Promise<void> {
    if (installing || !waiting) return;
    installing = true;
    const { release, archive } = waiting;
    const { version, build } = release;
    const note = (text: string) => show({ phase: AppUpdatePhase.INSTALLING, version, note: text });
    try {
      note("Getting ready to update…");
      await requireOffered(build);
      note("Verifying the update…");
      const bundle = await options.stage(archive).catch((error: unknown) => {
        throw new InstallFailure(notVerified, error);
      });
      await options.hold(note).catch((error: unknown) => {
        throw new InstallFailure(messageOf(error), error);
      });
      show({ phase: AppUpdatePhase.INSTALLING, version, note: "Restarting Zumo…", restarting: true });
      void log("update:installing", { build });
      await options.install(bundle).catch((error: unknown) => {
        throw new InstallFailure(messageOf(error) || notInstalled, error);
      });
      throw new Error("the app didn't restart");
    } catch (error) {
      void log("update:install", { error: messageOf(error) });
      options.release();
      await clearUnpacked(archive).catch(() => {});
      installing = false;
      if (waiting) {
        const sentence = error instanceof InstallFailure ? error.sentence : notInstalled;
        show({ phase: AppUpdatePhase.READY, version, error: sentence });
      } else {
        show({});
        check();
      }
    }
  }

  /** A release may have been withdrawn since it was downloaded. Without an answer the install goes on. */
  async function requireOffered(build: string): Promise<void> {
    const feedRead = await choose().then(
      (choice) => ({ build: choice?.release.build }),
      () => undefined,
    );
    if (!feedRead || feedRead.build === build) return;
    waiting = undefined;
    throw new Error("no longer offered");
  }

  /** Settles at the next change, after the heartbeat, or when the watcher leaves. */
  function changed(signal: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const wake = () => {
        clearTimeout(timer);
        watchers.delete(wake);
        signal.removeEventListener("abort", wake);
        resolve();
      };
      const timer = setTimeout(wake, heartbeatMs);
      watchers.add(wake);
      signal.addEventListener("abort", wake);
    });
  }

  return {
    service: {
      async *watchAppUpdate(_, { signal }) {
        while (!signal.aborted) {
          const sent = shown;
          yield { update: sent };
          if (shown === sent && !signal.aborted) await changed(signal);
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
        return { update: shown };
      },
      installAppUpdate() {
        if (!waiting) throw new ConnectError("No update is ready to install.", Code.FailedPrecondition);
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

function isWaiting({ phase }: Shown): boolean {
  return phase === AppUpdatePhase.READY || phase === AppUpdatePhase.INSTALLING;
}

/** Removes the downloads of builds that this one has caught up with, and whatever else lies among them. */
async function removeOlder(cache: string, build: string): Promise<void> {
  for (const name of await readdir(cache).catch(() => []))
    if (compareVersions(name, build) <= 0)
      await rm(join(cache, name), { recursive: true, force: true }).catch(() => {});
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
