import { execFile } from "node:child_process";
import { setTimeout as delay } from "node:timers/promises";
import { promisify } from "node:util";

/** What a tool printed before it ended well. */
export interface ToolOutput {
  readonly stdout: string;
  readonly stderr: string;
}

interface ToolLimits {
  readonly timeoutMs?: number;
  readonly signal?: AbortSignal;
}

/**
 * Runs one program of the operating system and waits for it. It rejects when the program can't start, ends
 * with a status other than 0, outlives its limit or is aborted; the error carries `code` and `stderr`.
 * Arguments reach the program as they are: no shell reads them.
 */
export type RunTool = (program: string, args: readonly string[], limits?: ToolLimits) => Promise<ToolOutput>;

const run = promisify(execFile);

export const runTool: RunTool = async (program, args, { timeoutMs = 0, signal } = {}) => {
  const over = new AbortController();
  const running = run(program, args, {
    killSignal: "SIGKILL",
    maxBuffer: 64 * 1024 * 1024,
    signal: signal ? AbortSignal.any([signal, over.signal]) : over.signal,
  });
  if (!timeoutMs) return running;
  // A program that waits for a dead volume can't even be killed, and what it started may hold its output open.
  const late = delay(timeoutMs, undefined, { signal: over.signal }).then(() => {
    throw new Error(`${program} took longer than ${timeoutMs} ms`);
  });
  return Promise.race([running, late]).finally(() => over.abort());
};
