import { readFile, stat, writeFile } from "node:fs/promises";
import { bundleInfo } from "~/src/shared/bundle-info.ts";
import { exists } from "~/src/shared/exists.ts";
import type { Log } from "~/src/shared/log.ts";
import type { RunTool } from "~/src/shared/tools.ts";
import { dumpAppRegistry, listedAs, unlist } from "./app-registry.ts";
import { liesInStaging } from "./staging.ts";

/**
 * Takes bundles off the app registry and answers which. The registry knows a bundle by its file, so another
 * path to home's own file would take home, and the drive with it, off the registry: such paths stay.
 */
export async function unlistPaths(
  paths: readonly string[],
  home: string,
  run: RunTool,
): Promise<readonly string[]> {
  const homeFile = await inode(home);
  const unlisted: string[] = [];
  for (const path of paths) {
    if (path === home || liesInStaging(path, home)) continue;
    const file = await inode(path);
    if (file !== undefined && file === homeFile) continue;
    await unlist(path, run);
    unlisted.push(path);
  }
  return unlisted;
}

interface StrayScan {
  readonly appId: string;
  readonly home: string;
  readonly version: string;
  /** Remembers the version whose scan was last completed. */
  readonly record: string;
  readonly log: Log;
  readonly run: RunTool;
  readonly dump?: () => AsyncIterable<string>;
}

/** The scan for other copies of the app: once per version unless forced, and one at a time. */
export function strayScan(scan: StrayScan): (forced: boolean) => Promise<void> {
  let running = false;
  return async function unlistOthers(forced) {
    if (running) return;
    running = true;
    try {
      const scanned = await readFile(scan.record, "utf8").catch(() => "");
      if (!forced && scanned === scan.version) return;
      const strays = await unlistStrays(scan);
      if (strays.length) void scan.log("copy:unlisted", { strays });
      await writeFile(scan.record, scan.version);
    } catch (error) {
      void scan.log("copy:unlisted", { error: String(error) });
    } finally {
      running = false;
    }
  };
}

async function unlistStrays({
  appId,
  home,
  run,
  dump = dumpAppRegistry,
}: StrayScan): Promise<readonly string[]> {
  const identifierOf = (path: string) => bundleInfo(path, "CFBundleIdentifier", run).catch(() => "");
  const strays: string[] = [];
  for (const path of await listedAs(appId, dump())) {
    // The registry may be out of date, so a bundle that exists is asked for its id. One that is gone can't be.
    if (!(await exists(path)) || (await identifierOf(path)) === appId) strays.push(path);
  }
  return unlistPaths(strays, home, run);
}

async function inode(path: string): Promise<bigint | undefined> {
  return stat(path, { bigint: true }).then(
    ({ ino }) => ino,
    () => undefined,
  );
}
