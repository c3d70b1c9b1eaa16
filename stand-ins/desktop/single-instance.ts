import { mkdirSync, readFileSync, renameSync, rmSync, watch, writeFileSync, type FSWatcher } from "node:fs";
import { join } from "node:path";

interface SecondStart {
  readonly argv: string[];
  readonly cwd: string;
}

/** Lets one process own a data folder. Later ones leave word there of how they were started. */
export function singleInstance(folder: string, told: (start: SecondStart) => void) {
  const lock = join(folder, "instance");
  const owner = join(lock, "owner");
  let watcher: FSWatcher | undefined;

  function request(start: SecondStart): boolean {
    if (watcher) return true;
    mkdirSync(lock, { recursive: true });
    if (ownerIsAlive(folder)) {
      const note = join(lock, `${process.pid}`);
      writeFileSync(note, JSON.stringify(start));
      // Renamed into its final name, so that the owner never reads half of it.
      renameSync(note, `${note}.json`);
      return false;
    }
    writeFileSync(owner, String(process.pid));
    watcher = watch(lock, (_, name) => {
      if (name?.endsWith(".json")) readNote(join(lock, name));
    });
    return true;
  }

  function readNote(file: string): void {
    try {
      const start = JSON.parse(readFileSync(file, "utf8")) as SecondStart;
      rmSync(file);
      told(start);
    } catch {
      // One note raises several events; the first took it.
    }
  }

  return {
    request,
    release() {
      watcher?.close();
      if (watcher) rmSync(lock, { recursive: true, force: true });
      watcher = undefined;
    },
    held: () => !!watcher,
  };
}

/** Whether another process owns the folder now. */
export function ownerIsAlive(folder: string): boolean {
  const pid = ownerOf(join(folder, "instance", "owner"));
  return pid !== undefined && pid !== process.pid && isAlive(pid);
}

/** Nothing, too, for what a power cut left of the file. */
function ownerOf(file: string): number | undefined {
  try {
    return Number(readFileSync(file, "utf8")) || undefined;
  } catch {
    return undefined;
  }
}

export function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}
