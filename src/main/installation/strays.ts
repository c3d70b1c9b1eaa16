import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { statSync } from "node:fs";
import { lstat, readdir, readFile, stat, writeFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { createInterface } from "node:readline";
import { exists } from "~/src/shared/exists.ts";
import type { Log } from "~/src/shared/log.ts";
import type { RunTool } from "~/src/shared/tools.ts";

const appRegistry =
  "/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister";
const toolLimitMs = 10_000;
/** A Mac that has seen many apps takes tens of seconds to list them. */
const dumpLimitMs = 120_000;

/** The drive's extension inside the app, by the name macOS knows it. */
export function driveExtension(appId: string): string {
  return `${appId}.drive`;
}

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
    await run(appRegistry, ["-u", path], { timeoutMs: toolLimitMs }).catch(() => {});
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
  return async (forced) => {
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
  const strays: string[] = [];
  for (const path of await listedAs(appId, dump())) {
    // Builds of other ids keep their place; a bundle that is gone is a stray on the registry's word.
    if (!(await exists(path)) || (await identifierOf(path, run)) === appId) strays.push(path);
  }
  return unlistPaths(strays, home, run);
}

/** Lines of the app registry that tell where bundles lie and what they are. */
export async function* dumpAppRegistry(program = appRegistry, limitMs = dumpLimitMs): AsyncGenerator<string> {
  const child = spawn(
    "/bin/sh",
    ["-c", `"$1" -dump | /usr/bin/grep --line-buffered -E '^(-----|path:|identifier:)'`, "sh", program],
    // A group of its own, so that the limit ends both programs; what they found until then counts.
    { detached: true, stdio: ["ignore", "pipe", "ignore"] },
  );
  child.on("error", () => {});
  const limit = setTimeout(() => child.pid && process.kill(-child.pid, "SIGKILL"), limitMs);
  try {
    yield* createInterface({ input: child.stdout });
  } finally {
    clearTimeout(limit);
  }
}

/** The app bundles that the registry's lines list under an id. */
export async function listedAs(
  appId: string,
  lines: AsyncIterable<string> | Iterable<string>,
): Promise<readonly string[]> {
  const found = new Set<string>();
  let path = "";
  let ours = false;
  const close = () => {
    if (ours && path.endsWith(".app")) found.add(path);
    path = "";
    ours = false;
  };
  for await (const line of lines) {
    if (line.startsWith("-----")) close();
    path ||= /^path:\s*(.+?)(?: \(0x[0-9a-f]+\))?$/i.exec(line)?.[1] ?? "";
    if (/^identifier:\s*(\S+)/.exec(line)?.[1] === appId) ours = true;
  }
  close();
  return [...found];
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
    if (pid === undefined || isRunning(pid)) continue;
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
        await run(appRegistry, ["-u", parked], { timeoutMs: toolLimitMs }).catch(() => {});
      }
      await run("/bin/rm", ["-rf", staging], { timeoutMs: toolLimitMs });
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

/** The registrations of an extension inside a bundle, or nothing when the system can't say. */
export async function registeredIn(
  bundle: string,
  extension: string,
  run: RunTool,
): Promise<readonly string[] | undefined> {
  const output = await run("/usr/bin/pluginkit", ["-m", "-A", "-D", "-v", "-i", extension], {
    timeoutMs: toolLimitMs,
  }).catch(() => undefined);
  return output?.stdout.split("\n").flatMap((line) => {
    const [name = "", uuid = "", , path = ""] = line.split("\t").map((part) => part.trim());
    const ours = name.replace(/^[-+!=?]\s*/, "").startsWith(`${extension}(`);
    return ours && uuid && path.startsWith(`${bundle}/`) ? [uuid] : [];
  });
}

/** What tells a file from the one that may have taken its place; nothing when it can't be read. */
export function fileIdentity(path: string): string | undefined {
  try {
    const { dev, ino } = statSync(path, { bigint: true });
    return `${dev}:${ino}`;
  } catch {
    return undefined;
  }
}

function liesInStaging(path: string, home: string): boolean {
  for (let folder = dirname(path); folder !== dirname(folder); folder = dirname(folder))
    if (dirname(folder) === dirname(home) && stagingPid(basename(folder), home) !== undefined) return true;
  return false;
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}

async function identifierOf(bundle: string, run: RunTool): Promise<string> {
  const file = join(bundle, "Contents/Info.plist");
  return run("/usr/bin/plutil", ["-extract", "CFBundleIdentifier", "raw", "-o", "-", file], {
    timeoutMs: toolLimitMs,
  }).then(
    ({ stdout }) => stdout.trim(),
    () => "",
  );
}

async function inode(path: string): Promise<bigint | undefined> {
  return stat(path, { bigint: true }).then(
    ({ ino }) => ino,
    () => undefined,
  );
}

async function isFolder(path: string): Promise<boolean> {
  return lstat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
}
