// The one place that knows which browser plays the app's windows and runs the tests. Plain Node without packages, since
// set-up asks before anything is installed.
import { accessSync, constants } from "node:fs";
import { createRequire } from "node:module";
import { delimiter, join } from "node:path";

/** The browser's program: what somebody named, what the system has, or what set-up has fetched. */
export function findChromium() {
  const folders = (process.env.PATH ?? "").split(delimiter);
  const installed = ["chromium", "chromium-browser", "google-chrome"].flatMap((name) =>
    folders.map((folder) => join(folder, name)),
  );
  // Debian's program itself rather than its wrapper, which adds switches and extensions.
  return [process.env.CHROMIUM, "/usr/lib/chromium/chromium", ...installed].find(runs) ?? findFetched();
}

/**
 * The browser for tests. Debian's build without windows starts in less than half the time, but has neither a microphone
 * nor notifications, and may lose what a page stores right before the browser ends.
 */
export function findHeadlessChromium() {
  const programs = [process.env.CHROMIUM, "/usr/lib/chromium/chromium-headless-shell"];
  return programs.find(runs) ?? findChromium();
}

function findFetched() {
  try {
    const { chromium } = createRequire(import.meta.url)("@playwright/test");
    return [chromium.executablePath()].find(runs);
  } catch {
    return undefined; // The packages aren't there yet.
  }
}

function runs(file) {
  try {
    accessSync(file ?? "", constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
