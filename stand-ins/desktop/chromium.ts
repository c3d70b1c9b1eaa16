import { spawn, type ChildProcess } from "node:child_process";
import { createInterface } from "node:readline";
import type { Readable, Writable } from "node:stream";
import { Devtools } from "./devtools.ts";
import { findChromium } from "./find-chromium.mjs";

export interface Chromium {
  readonly devtools: Devtools;
  readonly process: ChildProcess;
  readonly version: string;
  /** The window the browser opened by itself, until the app takes it. */
  startupPage: string | undefined;
}

/** Parts of the browser that the app's windows don't have. */
const unwanted = [
  "HttpsUpgrades",
  "HttpsFirstBalancedModeAutoEnable",
  "Translate",
  "MediaRouter",
  // The address bar's list is a page of its own: without it a window is there a fifth sooner.
  "WebUIOmniboxPopup",
  "WebUIOmniboxAimPopup",
  // Scripts that load in the background are compiled anew at every start, past what was kept of them.
  "BackgroundResourceFetch",
  // A process held ready for the next site, while the app stays on its own.
  "SpareRendererForSitePerProcess",
];

/** The framework's pages hear when a port closes. Its frames can be told not to take the focus, if it passes that on. */
const wanted = [
  "MessagePortCloseEvent",
  ...(process.env["STAND_IN_FREE_FOCUS"] ? [] : ["BlockingFocusWithoutUserActivation"]),
];

interface ChromiumOptions {
  readonly profile: string;
  /** Port on this machine that answers for every name under "localhost". */
  readonly port: number;
  readonly headless: boolean;
  /** Where other programs may connect too. */
  readonly debuggingPort: number | undefined;
}

/** Starts one Chromium, which ends with this process. */
export async function startChromium({
  profile,
  port,
  headless,
  debuggingPort,
}: ChromiumOptions): Promise<Chromium> {
  const program = findChromium();
  if (!program) throw new Error("Chromium isn’t installed: run “npm run setup”, then try again.");
  const opensWindow = !headless && debuggingPort === undefined;
  const child = spawn(
    // Should this process be killed, the browser goes at once and leaves its files alone.
    "setpriv",
    [
      "--pdeathsig=KILL",
      program,
      headless ? "--headless" : "--ozone-platform=x11",
      "--remote-debugging-pipe",
      ...debuggingSwitches(debuggingPort),
      // Only a first window can be one without tabs and address bar. The browser ends with it, so tests,
      // which also see the Mac's apps without windows, do without.
      ...(opensWindow ? ["--app=data:text/html,", "--test-type"] : ["--no-startup-window"]),
      `--user-data-dir=${profile}`,
      `--host-resolver-rules=MAP *.localhost:80 127.0.0.1:${port}`,
      `--enable-blink-features=${wanted.join()}`,
      "--screen-info={1920x1200}",
      ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
      "--use-fake-device-for-media-stream",
      // The framework's pages may play without a click, unless the app says otherwise.
      "--autoplay-policy=no-user-gesture-required",
      "--no-first-run",
      // The same pointer as a desktop has, also where no device is attached.
      "--blink-settings=primaryPointerType=4,availablePointerTypes=4,primaryHoverType=2,availableHoverTypes=2",
      "--no-default-browser-check",
      // A page that failed is the app's to load again. The browser would do it too, after a second.
      "--disable-auto-reload",
      "--disable-background-networking",
      "--disable-component-update",
      "--disable-sync",
      "--disable-extensions",
      "--disable-dev-shm-usage",
      "--disable-gpu",
      "--password-store=basic",
      `--disable-features=${unwanted.join()}`,
    ],
    { stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"] },
  );
  // Tests find the browser by this one line.
  createInterface({ input: child.stderr as Readable }).on("line", (line) => {
    if (debuggingPort === 0 && line.startsWith("DevTools listening on ")) process.stderr.write(`${line}\n`);
  });
  const devtools = new Devtools(child.stdio[4] as Readable, child.stdio[3] as Writable);
  const { product } = await devtools.send("Browser.getVersion");
  const { targetInfos } = opensWindow ? await devtools.send("Target.getTargets") : { targetInfos: [] };
  return {
    devtools,
    process: child,
    version: product.split("/")[1] ?? "",
    startupPage: targetInfos.find(({ type }) => type === "page")?.targetId,
  };
}

/** A port that somebody chose also serves a page on which a browser shows the window, and lets them use it. */
function debuggingSwitches(port: number | undefined): readonly string[] {
  if (port === undefined) return [];
  const origins = `--remote-allow-origins=http://127.0.0.1:${port}`;
  return [`--remote-debugging-port=${port}`, ...(port ? [origins] : [])];
}
