import { appendFile, mkdir, rename, stat } from "node:fs/promises";
import { join } from "node:path";

/** Logs one event; the promise settles, never with an error, once its line is on disk or lost. */
export type Log = (event: string, details?: Readonly<Record<string, unknown>>) => Promise<void>;

const limitBytes = 4 * 1024 * 1024;

/** Opens the log `name` in `folder`. Logging never fails and never stops its caller: it only loses lines. */
export function openLog(folder: string, name: string): Log {
  const file = join(folder, `${name}.log`);
  const previous = join(folder, `${name}.1.log`);
  let size = 0;
  let queue: Promise<void> = mkdir(folder, { recursive: true })
    .then(() => stat(file))
    .then((found) => void (size = found.size))
    .catch(() => {});

  const append = async (line: string) => {
    const length = Buffer.byteLength(line);
    // Asks the disk before rotating: the file may have been cut or moved since it was last counted.
    if (size + length > limitBytes) size = await sizeOf(file);
    if (size + length > limitBytes) {
      await rename(file, previous).catch(() => {});
      size = 0;
    }
    await appendFile(file, line);
    size += length;
  };

  return (event, details = {}) => {
    const line = `${lineOf({ at: new Date().toISOString(), pid: process.pid, event, ...details })}\n`;
    queue = queue.then(() => append(line)).catch(() => {});
    return queue;
  };
}

async function sizeOf(file: string): Promise<number> {
  return stat(file).then(
    (found) => found.size,
    () => 0,
  );
}

/** A detail that can't be written as JSON costs the details, not the event. */
function lineOf(record: Readonly<Record<string, unknown>>): string {
  try {
    return JSON.stringify(record);
  } catch {
    return JSON.stringify({ at: record["at"], pid: record["pid"], event: String(record["event"]) });
  }
}
