import { basename, join } from "node:path";
import type { Log } from "~/src/shared/log.ts";
import { messageOf } from "~/src/shared/message-of.ts";
import type { RunTool } from "~/src/shared/tools.ts";
import type { AnswerText } from "../engine/supervisor.ts";
import type { AppLife } from "../life.ts";
import { swapIn } from "./swap.ts";

const closeLimitMs = 5000;
const releaseInfoLimitMs = 60_000;

/** How a window answered the request to close. */
export type Closing = "closed" | "refused" | "late";

interface InstallHost {
  /** Where the running bundle stands. */
  readonly bundle: string;
  readonly appId: string;
  readonly life: Pick<AppLife, "quit" | "update">;
  readonly log: Log;
  readonly run: RunTool;
  /** Asks every window of the app to close, each for at most the given time. */
  readonly closeWindows: (limitMs: number) => Promise<readonly Closing[]>;
  readonly progress: (
    title: string,
    text: string,
  ) => { readonly show: () => void; readonly destroy: () => void };
  readonly showApp: () => void;
  readonly relaunch: () => void;
}

/** The engine's process; it has no id once it has ended. */
interface AskingEngine {
  readonly pid?: number | undefined;
}

/** A failure with a sentence for people; empty when there is nothing better to say than that it failed. */
class Refusal extends Error {
  constructor(
    reason: string,
    readonly sentence: string,
  ) {
    super(reason);
  }
}

/**
 * Installs verified updates for the engine. An install that works out is never answered: the app relaunches.
 * One that a newer engine's install takes over is not answered either.
 */
export function updateInstaller(
  host: InstallHost,
): (engine: AskingEngine, update: string) => Promise<AnswerText | undefined> {
  const { life, log } = host;
  let current: { readonly engine: AskingEngine } | undefined;
  let swapping = false;

  /** The app goes on as it was, and the engine gets a sentence for people. */
  const failInstall = (error: unknown, endUpdate: () => void): AnswerText => {
    void log("update:failed", { error: messageOf(error) });
    swapping = false;
    current = undefined;
    endUpdate();
    host.showApp();
    return { error: sentenceFor(error) };
  };

  return async (engine, update) => {
    if (current?.engine === engine) return undefined;
    // From the first rename on, the bundle in place belongs to the install that began it.
    if (swapping) return { error: "" };
    // The engine that asked for the last install is gone. That install fails without a word, and this one takes over.
    if (current) void log("update:failed", { error: "the engine restarted" });
    const own = { engine };
    current = own;
    const endUpdate = life.update();
    const name = basename(host.bundle, ".app");
    const requireCurrent = () => {
      // A newer engine clears away what an ended one had unpacked.
      if (current !== own || engine.pid === undefined) throw new Error("the engine restarted");
    };
    // The progress window is opened after this, so that it isn't asked to close, too.
    const closing = host.closeWindows(closeLimitMs);
    const progress = host.progress(`Updating ${name}`, `Restarting ${name}…`);
    try {
      const closings = await closing;
      requireCurrent();
      requireClosed(closings);
      progress.show();
      await swapIn({
        update,
        place: host.bundle,
        appId: host.appId,
        run: host.run,
        begin() {
          requireCurrent();
          swapping = true;
        },
      });
    } catch (error) {
      progress.destroy();
      return current === own ? failInstall(error, endUpdate) : undefined;
    }
    void log("update:installing");
    life.quit();
    const zmd = join(host.bundle, "Contents/MacOS/zmd");
    await host
      .run("/usr/bin/env", [zmd, "--release-info"], { timeoutMs: releaseInfoLimitMs })
      .catch(() => {});
    host.relaunch();
    return undefined;
  };
}

function requireClosed(closings: readonly Closing[]): void {
  if (closings.includes("refused"))
    throw new Refusal(
      "a window has unsaved changes",
      "Save or discard your unsaved changes, then try again.",
    );
  if (closings.includes("late"))
    throw new Refusal("a window didn't close", "A window is still saving. Try again once it has finished.");
}

function sentenceFor(error: unknown): string {
  if (error instanceof Refusal) return error.sentence;
  const { code } = error as NodeJS.ErrnoException;
  return code === "EACCES" || code === "EPERM"
    ? "Zumo doesn’t have permission to replace itself where it’s installed, so this version keeps running."
    : "";
}
