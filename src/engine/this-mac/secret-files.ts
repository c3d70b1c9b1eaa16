/*
 * Reads and replaces small JSON files that belong to the current user alone. A write goes to a
 * draft in the same folder, is flushed, and is then renamed over the old file, so a reader finds
 * the old text or the new one. Reading checks the file's owner and mode; writing checks the
 * folder's.
 */
import { randomUUID } from "node:crypto";
import { constants } from "node:fs";
import { lstat, mkdir, open, rename, rm } from "node:fs/promises";
import { join } from "node:path";
import { Code, ConnectError } from "@connectrpc/connect";
import { isOutOfSpace } from "~/src/shared/out-of-space.ts";

const longestFile = 262_144;
/**
 * The group and other bits: 0o600 leaves 0 under this mask, while 0o640 leaves 0o040 and is
 * refused.
 */
const othersMayUse = 0o077;

const { O_CREAT, O_EXCL, O_NOFOLLOW, O_RDONLY, O_WRONLY } = constants;

/** Reads a JSON file that holds a secret; undefined when there is none. */
export async function readSecret(file: string): Promise<unknown> {
  // A symbolic link at this path makes `open` fail, and that error is passed on, not taken for a
  // missing file.
  const handle = await open(file, O_RDONLY | O_NOFOLLOW).catch((error: NodeJS.ErrnoException) => {
    if (error.code === "ENOENT") return undefined;
    throw error;
  });
  if (!handle) return undefined;
  try {
    // Asks the open handle, not the path, so the file that is checked is the one that is read.
    const found = await handle.stat();
    if (!found.isFile() || !isOwn(found) || found.size > longestFile)
      throw new Error(`${file} must be a file only you can read`);
    return JSON.parse(await handle.readFile("utf8")) as unknown;
  } finally {
    await handle.close();
  }
}

/** Replaces a JSON file that holds a secret: all of it, or nothing. */
export async function writeSecret(folder: string, name: string, value: unknown): Promise<void> {
  try {
    await replace(folder, name, value);
  } catch (error) {
    if (!isOutOfSpace(error)) throw error;
    const text = "This Mac is out of space. Make some room, then try again.";
    throw new ConnectError(text, Code.ResourceExhausted, undefined, undefined, error);
  }
}

async function replace(folder: string, name: string, value: unknown): Promise<void> {
  await privateFolder(folder);
  const draft = join(folder, `.${name}.${randomUUID()}`);
  const handle = await open(draft, O_CREAT | O_EXCL | O_WRONLY | O_NOFOLLOW, 0o600);
  try {
    await handle.writeFile(JSON.stringify(value));
    // Flushed before the rename; otherwise a power cut could leave the final name on incomplete
    // text.
    await handle.sync();
    await handle.close();
    await rename(draft, join(folder, name));
    await syncFolder(folder);
  } catch (error) {
    // The handle may be closed already and the draft renamed already. Failures here are swallowed
    // so that the caller sees the first error, which `writeSecret` tests for lack of space.
    await handle.close().catch(() => {});
    await rm(draft, { force: true }).catch(() => {});
    throw error;
  }
}

async function privateFolder(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  // `mkdir` leaves the mode of an existing folder as it was, hence the check. `lstat` doesn't
  // follow a link, so a link to a folder is refused.
  const found = await lstat(folder);
  if (!found.isDirectory() || !isOwn(found)) throw new Error(`${folder} must be a folder only you can open`);
}

function isOwn({ uid, mode }: { readonly uid: number; readonly mode: number }): boolean {
  return uid === process.getuid?.() && (mode & othersMayUse) === 0;
}

/** Without this a power cut could bring the old file back. */
async function syncFolder(folder: string): Promise<void> {
  const handle = await open(folder, O_RDONLY);
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}
