import { open, stat } from "node:fs/promises";
import { setTimeout as delay } from "node:timers/promises";

const pollMs = 100;

/** Where a log ended at some moment. */
interface LogEnd {
  /** Nothing when there was no log yet. */
  readonly inode?: bigint;
  readonly size: number;
}

export async function endOfLog(file: string): Promise<LogEnd> {
  return stat(file, { bigint: true }).then(
    ({ ino, size }) => ({ inode: ino, size: Number(size) }),
    () => ({ size: 0 }),
  );
}

/** Whether another process logs, from the given end on and before the deadline, that its window is drawn. */
export async function painted(file: string, from: LogEnd, deadline: number): Promise<boolean> {
  let { inode, size: offset } = from;
  while (Date.now() < deadline) {
    let found = await lines(file, offset);
    if (found && inode !== undefined && found.inode !== inode) {
      // The log was rotated: the rest of what we were reading now stands in the previous file.
      const rest = await lines(file.replace(/\.log$/, ".1.log"), offset);
      if (rest?.inode === inode && showsWindow(rest.text)) return true;
      found = await lines(file, 0);
    }
    if (found) {
      if (showsWindow(found.text)) return true;
      ({ inode, end: offset } = found);
    }
    await delay(pollMs);
  }
  return false;
}

interface Lines {
  readonly inode: bigint;
  readonly text: string;
  readonly end: number;
}

/** The complete lines of a file from an offset on; one still being written waits for the next time. */
async function lines(path: string, offset: number): Promise<Lines | undefined> {
  const file = await open(path).catch(() => undefined);
  if (!file) return undefined;
  try {
    const { ino, size } = await file.stat({ bigint: true });
    const { buffer, bytesRead } = await file.read({
      buffer: Buffer.alloc(Math.max(0, Number(size) - offset)),
      position: offset,
    });
    const length = buffer.subarray(0, bytesRead).lastIndexOf("\n") + 1;
    return { inode: ino, text: buffer.toString("utf8", 0, length), end: offset + length };
  } finally {
    await file.close();
  }
}

function showsWindow(text: string): boolean {
  return text.split("\n").some((line) => {
    try {
      const { event, pid } = JSON.parse(line) as { readonly event?: unknown; readonly pid?: unknown };
      return event === "window:painted" && pid !== process.pid;
    } catch {
      return false;
    }
  });
}
