import { randomUUID } from "node:crypto";
import { lstat, readdir, readFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { alive } from "~/src/shared/alive.ts";
import { exists } from "~/src/shared/exists.ts";
import { removeAll } from "~/src/shared/remove-all.ts";
import type { RunTool } from "~/src/shared/tools.ts";
import { unlist } from "./app-registry.ts";
import { driveExtension, registeredIn } from "./extension-registry.ts";

// Hidden folders beside the app's place, in which bundles lie on their way in or out.

/** A new name for a hidden folder beside home that holds a bundle on its way in or out. */
export function stagingFolder(home: string): string {
  return join(dirname(home), `.${basename(home)}-${process.pid}-${randomUUID()}.noindex`);
}

/** The process that made a staging folder, or nothing when the name isn't one. */
function stagingPid(name: string, home: string): number | undefined {
  const start = `.${basename(home)}-`;
  const rest = name.startsWith(start) ? name.slice(start.length) : "";
  const pid =
    /^([1-9]\d*)-[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}\.noindex$/.exec(
      rest,
    )?.[1];
  return pid === undefined ? undefined : Number(pid);
}

/**
 * Removes what moves and updates left beside home, and answers what had to stay and why. A parked bundle may
 * be the one the system still knows the drive's extension by; it goes once the installed one is known.
 */
export async function clearStaging(home: string, appId: string, run: RunTool): Promise<readonly string[]> {
  const folder = dirname(home);
  const stayed: string[] = [];
  for (const name of await readdir(folder).catch(() => [])) {
    const pid = stagingPid(name, home);
    if (pid === undefined || alive(pid)) continue;
    const staging = join(folder, name);
    try {
      if (!(await lstat(staging)).isDirectory()) continue;
      const parked = join(staging, basename(home));
      if (await isFolder(parked)) {
        const reason = await keptListed(staging, parked, home, driveExtension(appId), run);
        if (reason) {
          stayed.push(`${name}: ${reason}`);
          continue;
        }
        await unlist(parked, run);
      }
      await removeAll(staging);
    } catch (error) {
      stayed.push(`${name}: ${String(error)}`);
    }
  }
  return stayed;
}

/** File in a staging folder: how the system knew the drive's extension before an update. */
export const registrationsFile = "drive-registrations";

async function keptListed(
  staging: string,
  parked: string,
  home: string,
  extension: string,
  run: RunTool,
): Promise<string | undefined> {
  if (!(await exists(join(parked, "Contents/Extensions")))) return undefined;
  const listed = await registeredIn(home, extension, run);
  if (!listed) return `kept: pluginkit can't list ${extension}`;
  const recorded = (await readFile(join(staging, registrationsFile), "utf8").catch(() => "")).split("\n");
  if (listed.some((uuid) => !recorded.includes(uuid))) return undefined;
  return listed.length
    ? `kept: ${extension} in ${home} is still registered as ${listed.join(", ")}, as before the update`
    : `kept: pluginkit lists ${extension} nowhere in ${home}`;
}

/** Whether a path leads through a staging folder. */
export function liesInStaging(path: string, home: string): boolean {
  for (let folder = dirname(path); folder !== dirname(folder); folder = dirname(folder))
    if (dirname(folder) === dirname(home) && stagingPid(basename(folder), home) !== undefined) return true;
  return false;
}

async function isFolder(path: string): Promise<boolean> {
  return lstat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
}
