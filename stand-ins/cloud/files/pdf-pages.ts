import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";

interface FirstPage {
  readonly pages: number;
  /** A PNG. */
  readonly picture?: Uint8Array;
  readonly problem?: "locked" | "unreadable";
}

let drawer: ChildProcess | undefined;

/**
 * Draws a PDF's first page, its longer side `size` pixels long. Some take minutes, so that happens in a process of its
 * own, which is ended when it isn't done by then. Callers wait for one before they ask for the next.
 */
export async function drawFirstPage(bytes: Uint8Array, size: number, limitMs: number): Promise<FirstPage> {
  const process = (drawer ??= startDrawer());
  process.send({ bytes, size });
  try {
    const [page] = await once(process, "message", { signal: AbortSignal.timeout(limitMs) });
    return page as FirstPage;
  } catch (error) {
    drawer = undefined;
    process.kill("SIGKILL");
    throw error;
  }
}

/** It waits for the next one, but keeps nobody from ending. */
function startDrawer(): ChildProcess {
  const process = fork(join(import.meta.dirname, "pdf-process.mjs"), {
    execArgv: [],
    serialization: "advanced",
  });
  process.unref();
  process.channel?.unref();
  return process;
}
