import { lstat, readdir } from "node:fs/promises";
import { join } from "node:path";
import { removeAll } from "~/src/shared/remove-all.ts";

const keptMs = 86_400_000;

/** Ends the name of a folder whose file is still on its way. */
export const unfinished = ".saving";

interface Copy {
  readonly path: string;
  readonly madeAt: number;
  readonly isFinished: boolean;
}

/** Deletes copies older than a day, except the newest: the clipboard may still hold its address. */
export async function sweepCopies(folder: string, now: number): Promise<void> {
  const names = await readdir(folder).catch(() => []);
  const copies = await Promise.all(names.map((name) => examine(join(folder, name), now)));
  const newest = copies
    .filter((copy) => copy.isFinished)
    .reduce<Copy | undefined>((last, copy) => (last && last.madeAt >= copy.madeAt ? last : copy), undefined);
  const old = copies.filter((copy) => copy !== newest && now - copy.madeAt >= keptMs);
  await Promise.all(old.map(({ path }) => removeAll(path).catch(() => {})));
}

async function examine(path: string, now: number): Promise<Copy> {
  try {
    const found = await lstat(path);
    return {
      path,
      madeAt: found.mtimeMs,
      isFinished: found.isDirectory() && !path.endsWith(unfinished),
    };
  } catch {
    return { path, madeAt: now, isFinished: false };
  }
}
