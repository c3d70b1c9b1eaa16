/*
 * Drives updateInstaller on bundles in a temporary folder: build 401 in place, build 402 as the
 * update. The host's callbacks write to one shared log, so a test can check the order of steps as
 * well as the result, while the build read back from disk tells whether the swap took place. Tests
 * steer the windows' answers through closing.
 */
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { makeBundle } from "~/stand-ins/mac/bundle.ts";
import { macTools } from "~/stand-ins/mac/tools.ts";
import { type AppLife, appLife } from "../life.ts";
import { type Closing, updateInstaller } from "./install.ts";

let root: string;
let bundle: string;
let update: string;
let life: AppLife;
let log: unknown[];
let closing: () => Promise<readonly Closing[]>;

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), "install-"));
  bundle = makeBundle(join(root, "Zumo.app"), { build: "401" });
  update = makeBundle(join(root, "updates/Zumo.app"), { build: "402" });
  life = appLife();
  log = [];
  closing = () => Promise.resolve(["closed"]);
});
afterEach(() => rm(root, { recursive: true }));

const installer = () =>
  updateInstaller({
    bundle,
    appId: "com.zumo.desktop",
    life,
    log: (event, details) => {
      log.push([event, details?.["error"]]);
      return Promise.resolve();
    },
    run: macTools(root),
    // Looked up at call time, so a test can replace closing after beforeEach has set it.
    closeWindows: () => closing(),
    progress: () => ({ show: () => log.push("progress"), destroy: () => log.push("no progress") }),
    showApp: () => log.push("window"),
    relaunch: () => log.push("relaunch"),
  });

const installedBuild = async () =>
  /build (\d+)/.exec(await readFile(join(bundle, "Contents/MacOS/zmd"), "utf8"))?.[1];

test("with every window closed the update is swapped in, and the app relaunches without an answer", async () => {
  expect(await installer()({ pid: 1 }, update)).toBeUndefined();
  expect(await installedBuild()).toBe("402");
  // There is no "no progress" here: on success the progress window is left up until the relaunch.
  expect(log).toEqual(["progress", ["update:installing", undefined], "relaunch"]);
  expect([life.mayOpenWindows(), life.isQuitting()]).toEqual([false, true]);
});

test.each<[Closing, string, string]>([
  ["refused", "a window has unsaved changes", "Save or discard your unsaved changes, then try again."],
  ["late", "a window didn't close", "A window is still saving. Try again once it has finished."],
])("a window that %s keeps the app as it is and tells why", async (answer, reason, error) => {
  closing = () => Promise.resolve(["closed", answer]);
  expect(await installer()({ pid: 1 }, update)).toEqual({ error });
  expect(await installedBuild()).toBe("401");
  // The progress window is destroyed without having been shown, since the answers are checked
  // before show is called.
  expect(log).toEqual(["no progress", ["update:failed", reason], "window"]);
  expect([life.mayOpenWindows(), life.isQuitting()]).toEqual([true, false]);
});

test("a restarted engine's install takes over, and only its update is swapped in", async () => {
  const install = installer();
  const releases: (() => void)[] = [];
  closing = () => new Promise((resolve) => releases.push(() => resolve(["closed"])));
  const first = install({ pid: 1 }, join(root, "cleared/Zumo.app"));
  // Engines are compared by identity, so the repeated call below must pass this same object to
  // count as a duplicate.
  const second = { pid: 2 };
  const takeover = install(second, update);
  expect(await install(second, update)).toBeUndefined();
  // The first install wakes up to find itself replaced: it gives no answer and leaves the
  // takeover's state alone.
  releases[0]!();
  expect(await first).toBeUndefined();
  expect(await installedBuild()).toBe("401");
  releases[1]!();
  await takeover;
  expect(await installedBuild()).toBe("402");
  expect(log.filter((entry) => entry === "relaunch")).toHaveLength(1);
  // The mark that a swap has begun stays set after success, so a third engine gets an empty error,
  // not a second swap.
  expect(await install({ pid: 3 }, update)).toEqual({ error: "" });
});

test("an install whose engine ended is given up, since a new engine clears its files", async () => {
  const engine: { pid?: number } = { pid: 1 };
  // The engine ends while the windows close. The update's files are still there, so it is the
  // check for a pid that keeps build 401 in place.
  closing = () => {
    delete engine.pid;
    return Promise.resolve(["closed"]);
  };
  await installer()(engine, update);
  expect(await installedBuild()).toBe("401");
  expect(life.mayOpenWindows()).toBe(true);
});
