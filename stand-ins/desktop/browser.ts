import { mkdirSync, readlinkSync } from "node:fs";
import { join } from "node:path";
import { startChromium, type Chromium } from "./chromium.ts";
import type { CommandLine } from "./command-line.ts";
import { secret } from "./page-scripts.ts";
import { startPageServer } from "./page-server.ts";
import { isAlive, ownerIsAlive } from "./single-instance.ts";
import type { WebSocket } from "./web-socket.ts";

/** Takes the socket of the document that began at that time, in the browser's own words. */
type Connect = (begunAt: string, socket: WebSocket) => void;

const documents = new Map<number, Connect>();
const settleMs = 50;
const lastMomentsMs = 2000;

export function socketPath(page: number): string {
  return `/stand-in/${secret}/${page}`;
}

/** Lets the documents of a page connect to this process. */
export function acceptDocuments(page: number, connect: Connect): void {
  documents.set(page, connect);
}
export function refuseDocuments(page: number): void {
  documents.delete(page);
}

/** Starts the page server, then the browser on the app's data folder. */
export async function startBrowser(
  { userData, debuggingPort }: CommandLine,
  ended: () => void,
): Promise<Chromium> {
  // Two browsers can't share a profile. A second copy of the app ends before the first gives it up.
  while (ownerIsAlive(userData)) await new Promise((resolve) => setTimeout(resolve, settleMs));
  const port = await startPageServer((path, socket) => {
    const [address = "", begunAt = ""] = path.split("?");
    const page = [...documents.keys()].find((id) => socketPath(id) === address);
    if (page === undefined) socket.close();
    else documents.get(page)?.(begunAt, socket);
  });
  const profile = await freeProfile(join(userData, "browser"));
  mkdirSync(profile, { recursive: true });
  const headless = !process.env["DISPLAY"] || !!process.env["STAND_IN_HEADLESS"];
  const chromium = await startChromium({ profile, port, headless, debuggingPort });
  chromium.process.on("exit", ended);
  await chromium.devtools.send("Target.setDiscoverTargets", { discover: true });
  return chromium;
}

/**
 * A copy of the app that gave up being the only one, but still runs, keeps its browser's profile. The browser of one that
 * was killed gives it up in a moment, with all that people had typed.
 */
async function freeProfile(profile: string): Promise<string> {
  for (let waitedMs = 0; waitedMs < lastMomentsMs; waitedMs += settleMs) {
    if (!isHeld(profile)) return profile;
    await new Promise((resolve) => setTimeout(resolve, settleMs));
  }
  return `${profile}-${process.pid}`;
}

function isHeld(profile: string): boolean {
  try {
    const [, holder] = /-(\d+)$/.exec(readlinkSync(join(profile, "SingletonLock"))) ?? [];
    return isAlive(Number(holder));
  } catch {
    return false;
  }
}
