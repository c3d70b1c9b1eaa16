import { homedir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { packagedOrigin, windowArguments } from "~/packages/agreed/page-messages.ts";
import { siteOrigin } from "~/packages/agreed/site-origin.ts";
import { updateFeed } from "~/src/shared/feed.ts";
import type { Log } from "~/src/shared/log.ts";
import { isOnThisMachine } from "~/src/shared/this-machine.ts";
import { type Launch, realPath, shippingId, testId } from "./manifest.ts";
import { stagingApi, stagingBytes } from "./origins.ts";

export interface Configuration {
  readonly appId: string;
  readonly installed: boolean;
  readonly bundle: string;
  /** The release feed; empty when this build does not update itself. */
  readonly updates: string;
  readonly build: string;
  /** For automated runs: no visible window, no focus taken. */
  readonly quiet: boolean;
  readonly badge: string;
  readonly api: string;
  readonly bytes: string;
  /** The public website, where the Help Center is. */
  readonly website: string;
  readonly clientKey: string;
  /** Origin of a development server for the pages. */
  readonly renderer?: string;
  readonly devIcon?: string;
  readonly devTray?: string;
  /** The daemon program; empty for none. */
  readonly zmd: string;
  readonly crashLogs: string;
}

const badges: Readonly<Record<string, string>> = {
  [shippingId]: "",
  "com.zumo.desktop.dev": "DEV",
  "com.zumo.desktop.dev-local": "LOCAL",
  [testId]: "TEST",
};

/** Fails with a sentence for people when the app can't start with what it was given. */
export async function readConfig(launch: Launch, executable: string, log: Log): Promise<Configuration> {
  const { manifest, environment, installed, bundle, packaged } = launch;
  const { appId } = manifest;
  const from = (name: string) => environment[name] || "";
  const renderer = devRenderer(from("ZUMO_RENDERER_URL"));
  const devIcon = packaged ? "" : from("ZUMO_DEV_ICON");
  const devTray = packaged ? "" : from("ZUMO_DEV_TRAY");
  const zmd = from("ZUMO_ZMD");
  return {
    appId,
    installed,
    bundle,
    updates:
      appId === shippingId && !installed ? "" : updateFeed(from("ZUMO_UPDATE_FEED") || manifest.updates),
    build: manifest.build || launch.version,
    quiet: appId === testId && from("ZUMO_QUIET") === "1",
    badge: badges[appId] ?? "DEV",
    api: originOf(from("ZUMO_API_URL") || manifest.api || stagingApi),
    bytes: originOf(from("ZUMO_BYTE_ORIGIN") || manifest.bytes || stagingBytes),
    website: originOf(from("ZUMO_WEBSITE") || siteOrigin),
    clientKey: from("ZUMO_CLIENT_KEY") || manifest.clientKey,
    ...(renderer && { renderer }),
    ...(devIcon && { devIcon }),
    ...(devTray && { devTray }),
    zmd: zmd ? outsideBundles(zmd, log) : join(dirname(executable), "zmd"),
    crashLogs: from("ZUMO_CRASH_LOGS") || join(homedir(), "Library/Logs/DiagnosticReports"),
  };
}

/** Everything a page's bridge is told when its window is made. */
export function windowArgumentsOf(
  config: Pick<Configuration, "api" | "renderer">,
  scheme: string,
  crashReports: boolean,
): readonly string[] {
  return [
    `${windowArguments.api}=${config.api}`,
    `${windowArguments.origin}=${config.renderer ?? packagedOrigin}`,
    ...(scheme ? [`${windowArguments.scheme}=${scheme}`] : []),
    ...(crashReports ? [windowArguments.crashReports] : []),
  ];
}

function devRenderer(value: string): string | undefined {
  if (!value) return undefined;
  const url = URL.canParse(value) ? new URL(value) : undefined;
  if (url?.protocol === "http:" && isOnThisMachine(value)) return url.origin;
  throw new Error(`ZUMO_RENDERER_URL must be an http address on this Mac, not ${value}`);
}

function originOf(value: string): string {
  const url = URL.canParse(value) ? new URL(value) : undefined;
  // "localhost:4000" parses too, as a scheme without an origin.
  if (!url || url.origin === "null") throw new Error(`The server's address can't be read: ${value}`);
  return url.origin;
}

/** A daemon inside some app bundle would run with that bundle's rights and extensions. */
function outsideBundles(path: string, log: Log): string {
  const real = realPath(resolve(path));
  if (!real.includes(".app/Contents/")) return real;
  void log("zmd:refused", { zmd: real });
  return "";
}
