import { spawn } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createClient, type Client } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-web";
import { onTestFinished, vi } from "vitest";
import {
  type LocalComputer,
  LocalComputerService,
  LocalComputerState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { type Clock, wallClock } from "~/packages/engine/clock.ts";
import { implement, inProcess } from "~/packages/engine/in-process.ts";
import type { ThisMacSummary } from "~/src/shared/engine-messages.ts";
import { startCloud, type RunningCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { signal } from "~/stand-ins/mac/signal.ts";
import { changeMac, readMac } from "~/stand-ins/mac/state.ts";
import { macTools } from "~/stand-ins/mac/tools.ts";
import { localComputer } from "../manager.ts";
import type { LocalComputerOptions } from "../state.ts";

export const zmd = join(import.meta.dirname, "../../../../stand-ins/mac/runtime/MacOS/zmd");

/** No test waits as long as a person would. */
const longestWaitMs = 1500;

type MacState = ReturnType<typeof readMac>;

/** A Mac with a home folder, a daemon and a service of its own, and the manager that a test looks at. */
export interface PlayedMac {
  readonly home: string;
  readonly folder: string;
  readonly cloud: RunningCloud;
  readonly pages: Client<typeof LocalComputerService>;
  /** The newest message that the pages got. */
  readonly computer: () => LocalComputer;
  readonly summaries: ThisMacSummary[];
  readonly events: { readonly event: string; readonly details?: Readonly<Record<string, unknown>> }[];
  readonly manager: () => ReturnType<typeof localComputer>;
  /** Whose session the API is called with; empty for nobody. */
  token: string;
  /** What happens on the Mac besides. */
  readonly set: (change: Partial<MacState>) => void;
  /** A new engine on the same files. */
  readonly restart: () => void;
  /** Lets time go by. */
  readonly pass: (milliseconds: number) => void;
}

export async function playMac(options: Partial<LocalComputerOptions> = {}): Promise<PlayedMac> {
  const home = mkdtempSync(join(tmpdir(), "zumo-mac-"));
  const [macFolder, data] = [join(home, "mac"), join(home, "app")];
  mkdirSync(data);
  // The environment is set before anything starts, since child processes inherit it by default and
  // have to find this home, not the real one.
  vi.stubEnv("HOME", home);
  vi.stubEnv("STAND_IN_MAC", macFolder);
  const cloud = await startCloud({ port: 0, data: join(home, "cloud"), pace: 0.01 });
  // Where a background agent, which nobody tells, looks for it.
  const folder = join(home, ".config/Zumo/zmd");
  // Only the parent is made; the folder itself doesn't exist yet when the manager starts.
  mkdirSync(join(folder, ".."), { recursive: true });
  let passedMs = 0;
  const clock: Clock = {
    // pass moves this reading alone and hurries no timer that is already set. Timers are cut short
    // on their own: a delay of 30,000 ms runs after 1,500 real ones.
    now: () => Date.now() + passedMs,
    after: (delayMs, run) => wallClock.after(Math.min(delayMs, longestWaitMs), run),
  };
  let ended = new AbortController();
  let manager: ReturnType<typeof localComputer>;
  let latest: LocalComputer | undefined;
  const summaries: PlayedMac["summaries"] = [];
  const events: PlayedMac["events"] = [];

  const api = createConnectTransport({
    baseUrl: `${cloud.origin}/api`,
    interceptors: [
      (next) => (request) => {
        // The token is read for each request, so a test can sign in, sign out or switch users
        // midway. `mac` is declared further down, which works because no request leaves before
        // start runs.
        if (mac.token) request.header.set("authorization", `Bearer ${mac.token}`);
        return next(request);
      },
    ],
  });
  const follow = async (): Promise<void> => {
    const watched = mac.pages.watchLocalComputer({}, { signal: ended.signal });
    for await (const { computer } of watched) latest = computer;
  };
  const start = (): void => {
    // Each engine keeps its own controller, as `ended` moves on to the next one. Testing `ended`
    // in report would let an earlier engine's summaries through.
    const own = new AbortController();
    ended = own;
    latest = undefined;
    manager = localComputer({
      appId: "com.zumo.desktop.test",
      product: "Zumo",
      folder,
      zmd,
      logs: data,
      endpoint: `${cloud.origin}/api`,
      api,
      log: async (event, details) => void events.push({ event, ...(details && { details }) }),
      build: "4",
      settings: join(data, "this-mac.json"),
      platform: "darwin",
      os: "26.6",
      report: (summary) => {
        // An earlier engine may still be on its way out.
        if (!own.signal.aborted) summaries.push(summary);
      },
      reach: async () => "allowed",
      run: macTools(macFolder),
      spawn,
      clock,
      ...options,
    });
    // Aborting the watch makes follow reject, which is the usual end of an engine here.
    follow().catch(() => {});
  };
  /** The child ends with its engine, and nothing starts one again while an update holds it. */
  const endDaemon = async (): Promise<void> => {
    // The hold is asked for before the kill, so that the manager doesn't replace the child it
    // loses. It may well fail, since the daemon dies before it is ready, and that failure is
    // ignored.
    const held = manager.holdForUpdate(() => {}).catch(() => {});
    // Events outlive a restart, so this signals the daemons of earlier engines as well as the
    // newest.
    for (const { event, details } of events)
      if (event === "zmd:spawn") signal(details!["pid"] as number, "SIGKILL");
    await held;
  };
  const mac: PlayedMac = {
    home,
    folder,
    cloud,
    // A getter, because a restart swaps the manager: each access makes a client for the current
    // one.
    get pages() {
      return createClient(
        LocalComputerService,
        inProcess([implement(LocalComputerService, manager.service)]),
      );
    },
    // Undefined until the first message arrives, whatever the type says, and again right after a
    // restart.
    computer: () => latest!,
    summaries,
    events,
    manager: () => manager,
    token: await signIn(cloud.origin),
    set: (change) => changeMac(macFolder, () => change),
    restart() {
      ended.abort();
      // Not awaited, yet the order holds: endDaemon runs up to its first await at once, so it has
      // taken the old manager and signalled the old processes before start replaces them.
      void endDaemon();
      start();
    },
    pass: (milliseconds) => void (passedMs += milliseconds),
  };
  // Set before the first start, so that the manager finds the extension on from its first look.
  mac.set({ extension: "on" });
  start();
  onTestFinished(async () => {
    ended.abort();
    // Lifts whatever a test left in the daemon's way. The daemon then has to end before the cloud
    // closes and the folder goes, because it works with both.
    mac.set({ isWorking: false, isHanging: false, isDriveInUse: false, isUploadHeld: false });
    await endDaemon();
    await cloud.close();
    rmSync(home, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
    vi.unstubAllEnvs();
  });
  return mac;
}

/** Waits until the pages see this Mac so. */
export async function becomes(
  mac: PlayedMac,
  state: keyof typeof LocalComputerState,
): Promise<LocalComputer> {
  // An error thrown inside means another try. That covers the time before the first message too,
  // when reading the state of undefined throws.
  await vi.waitFor(() => {
    const now = LocalComputerState[mac.computer().state];
    if (now !== state) throw new Error(`This Mac is ${now}, not ${state}: ${mac.computer().error}`);
  });
  return mac.computer();
}
