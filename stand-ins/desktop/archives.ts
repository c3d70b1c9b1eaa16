import fs, { type BigIntStats, constants, type PathLike, type Stats } from "node:fs";
import { syncBuiltinESMExports } from "node:module";

type Look = (...args: readonly unknown[]) => unknown;

/**
 * The framework shows an archive as the folder that it packs, in each of its processes. What looks before it acts,
 * such as the removal of a folder, goes by that.
 */
export function showArchivesAsFolders(): void {
  for (const name of ["lstat", "stat"] as const) {
    const [look, lookAtOnce, promise] = [fs[name], fs[`${name}Sync`], fs.promises[name]] as Look[];
    Object.assign(fs, {
      [name]: (path: PathLike, ...rest: readonly unknown[]) => {
        const tell = rest.at(-1) as (error: unknown, found?: Stats) => void;
        look!(path, ...rest.slice(0, -1), (error: unknown, found?: Stats) =>
          tell(error, found && seen(path, found)),
        );
      },
      [`${name}Sync`]: (path: PathLike, ...rest: readonly unknown[]) =>
        seen(path, lookAtOnce!(path, ...rest) as Stats | undefined),
    });
    Object.assign(fs.promises, {
      [name]: async (path: PathLike, ...rest: readonly unknown[]) =>
        seen(path, (await promise!(path, ...rest)) as Stats),
    });
  }
  syncBuiltinESMExports();
}

function seen<Found extends Stats | BigIntStats | undefined>(path: PathLike, found: Found): Found {
  if (found?.isFile() && String(path).endsWith(".asar")) {
    const kind = (mode: number) => (mode & ~constants.S_IFMT) | constants.S_IFDIR;
    found.mode = typeof found.mode === "bigint" ? BigInt(kind(Number(found.mode))) : kind(found.mode);
  }
  return found;
}
