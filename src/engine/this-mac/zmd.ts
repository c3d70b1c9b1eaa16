import type { ChildProcess } from "node:child_process";
import { access, constants } from "node:fs/promises";
import { join } from "node:path";
import type { Clock } from "~/packages/engine/clock.ts";
import { alive } from "~/src/shared/alive.ts";
import { compareVersions } from "~/src/shared/versions.ts";
import { type LocalComputerOptions, type ThisMac } from "./state.ts";

const oldestSystem = "26.6";
const gonePollMs = 100;
const patienceMs = 30_000;

/** Runs the daemon's program for an answer, which it prints as JSON. */
export async function asked(
  { run, zmd }: Pick<ThisMac, "run" | "zmd">,
  args: readonly string[],
  timeoutMs: number,
): Promise<unknown> {
  const { stdout } = await run(zmd, args, { timeoutMs });
  return JSON.parse(stdout) as unknown;
}

/** macOS is there, but older than the drive needs. */
export function isOldSystem({ platform, os }: Pick<LocalComputerOptions, "platform" | "os">): boolean {
  return platform === "darwin" && compareVersions(os, oldestSystem) < 0;
}

/** The daemon and its helper can run here. */
export async function canRun({
  platform,
  os,
  zmd,
}: Pick<LocalComputerOptions, "platform" | "os" | "zmd">): Promise<boolean> {
  if (platform !== "darwin" || isOldSystem({ platform, os }) || !zmd) return false;
  const helper = join(zmd, "../../Helpers/ZumoHost.app/Contents/MacOS/ZumoHost");
  return Promise.all([zmd, helper].map((program) => access(program, constants.X_OK))).then(
    () => true,
    () => false,
  );
}

/** Waits until a process has ended, though not for ever. */
export async function gone(mac: ThisMac, pid: number, withinMs: number): Promise<void> {
  const end = mac.clock.now() + withinMs;
  while (alive(pid) && mac.clock.now() < end) await mac.sleep(gonePollMs);
}

/** Settles with why a process ended or couldn't start, once its output is complete when that is asked for. */
export function endOf(child: ChildProcess, event: "exit" | "close"): Promise<string> {
  return new Promise((resolve) => {
    // Its event has passed already.
    if (event === "exit" && hasEnded(child)) resolve("ended");
    child.on("error", (error) => resolve(error.message));
    child.once(event, (code: number | null, signal: NodeJS.Signals | null) =>
      resolve(signal ?? `exit code ${code}`),
    );
  });
}

/** Ends a process and waits for that, but not for ever: one that hangs would hold up every later task. */
export async function endChild(child: ChildProcess, clock: Clock): Promise<void> {
  const ended = endOf(child, "exit");
  child.kill("SIGTERM");
  const cancelKill = clock.after(patienceMs, () => void child.kill("SIGKILL"));
  await ended;
  cancelKill();
}

export function hasEnded({ exitCode, signalCode }: ChildProcess): boolean {
  return exitCode !== null || signalCode !== null;
}
