import { mkdir, rename, rmdir } from "node:fs/promises";
import { basename, join } from "node:path";
import { removeAll } from "~/src/shared/remove-all.ts";
import type { RunTool } from "~/src/shared/tools.ts";
import { stagingFolder } from "./staging.ts";

interface Move {
  readonly source: string;
  readonly target: string;
  /** Leaves the source where it is. */
  readonly copy: boolean;
  readonly signal: AbortSignal;
  readonly run: RunTool;
}

/**
 * Puts a bundle at its place, never over anything there: a rename replaces an empty folder only. Answers the
 * error that left the source behind after a move, if any.
 */
export async function moveInto({ source, target, copy, signal, run }: Move): Promise<string | undefined> {
  // A move that was cut short may have left an empty folder.
  await rmdir(target).catch(() => {});
  if (!copy && (await renameInto(source, target))) return undefined;
  // Fails now, not after a long copy, when the place is taken or closed to this account.
  await mkdir(target);
  await rmdir(target);
  const staging = stagingFolder(target);
  const staged = join(staging, basename(target));
  try {
    await mkdir(staging);
    await run("/usr/bin/ditto", [source, staged], { signal });
    await renameInto(staged, target);
  } finally {
    await removeAll(staging).catch(() => {});
  }
  if (copy) return undefined;
  return removeAll(source).then(() => undefined, String);
}

/** Answers false when the two lie on different volumes. */
async function renameInto(source: string, target: string): Promise<boolean> {
  await mkdir(target);
  try {
    await rename(source, target);
    return true;
  } catch (error) {
    await rmdir(target).catch(() => {});
    if ((error as NodeJS.ErrnoException).code === "EXDEV") return false;
    throw error;
  }
}

/** What people read when the app couldn't be moved to its place. */
export function unmoved(error: unknown, name: string, home: string): string {
  const { code = "", stderr = "", message = "" } = error as Partial<Record<string, unknown>>;
  const said = [code, stderr, message].join("\n");
  if (["EEXIST", "ENOTEMPTY", "ENOTDIR"].includes(String(code)))
    return `Something other than ${name} is at ${home}.`;
  if (/ENOSPC|No space left/.test(said)) return `There isn’t enough free space on this Mac for ${name}.`;
  if (/EACCES|EPERM|EROFS|Permission denied|Operation not permitted|Read-only/.test(said))
    return "This account can’t add apps to the Applications folder.";
  return `Drag ${name} to the Applications folder in Finder instead.`;
}
