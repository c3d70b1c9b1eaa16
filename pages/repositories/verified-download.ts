import { onlineManager } from "@tanstack/react-query";
import { WordedError } from "~/pages/api/errors.ts";
import { networkReturn } from "~/pages/api/use-network-return.ts";
import { wait } from "~/pages/api/wait.ts";
import { digestOf } from "./digest.ts";

/** Where a file's bytes are, and what they must be. */
export interface DownloadInfo {
  readonly url: string;
  readonly sizeBytes: bigint;
  readonly chunks: readonly { readonly digest: string; readonly length: bigint }[];
}

export interface DownloadTarget {
  /** Takes the next chunk, which is what the service promised. */
  readonly write: (bytes: Uint8Array<ArrayBuffer>) => Promise<void> | void;
  /** Aborted when the person cancels. */
  readonly signal?: AbortSignal;
  /** Drops every chunk taken so far. Without it, a file that changed on the way is refused. */
  readonly restart?: () => Promise<void> | void;
}

interface Chunk {
  readonly digest: string;
  readonly length: number;
}

const mostRestarts = 2;
const mostEmptyAttempts = 3;
const emptyDelayMs = 1000;
const silenceMs = 30_000;

interface Timers {
  /** Runs a function later; the result cancels it. */
  readonly after: (delayMs: number, run: () => void) => () => void;
}

const realTimers: Timers = {
  after: (delayMs, run) => {
    const timer = setTimeout(run, delayMs);
    return () => clearTimeout(timer);
  },
};

export const changedText = "This file changed while you were saving. Try again.";

/** Streams a file into a target. Nothing reaches it that doesn't match its digest. */
export async function downloadVerified(
  first: DownloadInfo,
  /** Gives new addresses once the old ones have expired. */
  refresh: () => Promise<DownloadInfo>,
  target: DownloadTarget,
  clock: Timers = realTimers,
): Promise<void> {
  const guard = silenceGuard(target.signal, clock);
  try {
    await download(first, refresh, target, guard);
  } finally {
    guard.stop();
  }
}

async function download(
  first: DownloadInfo,
  refresh: () => Promise<DownloadInfo>,
  { write, restart, signal }: DownloadTarget,
  guard: ReturnType<typeof silenceGuard>,
): Promise<void> {
  let info = first;
  let chunks = expectedChunks(info);
  let next = 0;
  let verified = 0;
  let etag: string | null = null;
  let restarts = 0;
  let emptyAttempts = 0;

  for (let isFirst = true; next < chunks.length; isFirst = false) {
    // A computer that slept, or a train, is without a network for longer than a few attempts take.
    if (!onlineManager.isOnline()) {
      await networkReturn(signal);
      emptyAttempts = 0;
    }
    let isEmpty = true;
    let answer = await request(info.url, verified, etag, guard.begin());
    signal?.throwIfAborted();
    if (answer?.status === 403 && !isFirst) {
      await answer.body?.cancel();
      info = await refresh();
      answer = await request(info.url, verified, etag, guard.begin());
    }
    if (answer && answer.status !== 429 && answer.status < 500) {
      if (verified > 0 && answer.status === 200) {
        if (!restart || restarts >= mostRestarts) {
          await answer.body?.cancel();
          throw new WordedError(changedText);
        }
        restarts += 1;
        await restart();
        verified = 0;
      }
      if (verified === 0) {
        next = 0;
        etag = answer.headers.get("etag");
        chunks = expectedChunks(info);
      }
      if (!(verified === 0 ? answer.status === 200 : isRest(answer, info, verified, etag))) {
        await answer.body?.cancel();
        throw damaged();
      }
      for await (const bytes of matchingChunks(answer, chunks, next, guard.heard)) {
        await write(bytes);
        next += 1;
        verified += bytes.length;
        isEmpty = false;
      }
    } else await answer?.body?.cancel();
    signal?.throwIfAborted();

    if (!isEmpty) emptyAttempts = 0;
    else if (next < chunks.length) {
      emptyAttempts += 1;
      if (emptyAttempts === mostEmptyAttempts) throw damaged();
      await wait(emptyDelayMs * emptyAttempts, signal);
    }
  }
}

function expectedChunks({ chunks, sizeBytes }: DownloadInfo): readonly Chunk[] {
  if (chunks.reduce((sum, { length }) => sum + length, 0n) !== sizeBytes) throw damaged();
  return chunks
    .filter(({ length }) => length > 0n)
    .map(({ digest, length }) => ({ digest: digest.toLowerCase(), length: Number(length) }));
}

/** Gives nothing when no answer came. */
async function request(
  url: string,
  verified: number,
  etag: string | null,
  signal: AbortSignal,
): Promise<Response | undefined> {
  const headers = verified > 0 && etag ? { range: `bytes=${verified}-`, "if-range": etag } : undefined;
  return fetch(url, { headers, credentials: "omit", redirect: "error", signal }).catch(() => undefined);
}

/** Whether an answer goes on exactly where the verified bytes end. */
function isRest(
  { status, headers }: Response,
  { sizeBytes }: DownloadInfo,
  verified: number,
  etag: string | null,
): boolean {
  const range = `bytes ${verified}-${sizeBytes - 1n}/${sizeBytes}`;
  return status === 206 && headers.get("content-range") === range && headers.get("etag") === etag;
}

/** The chunks of an answer for as long as they are what they should be, and as the connection holds. */
async function* matchingChunks(
  { body }: Response,
  chunks: readonly Chunk[],
  from: number,
  heard: () => void,
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  if (!body) return;
  const reader = body.getReader();
  const read = () => reader.read().catch(() => ({ done: true, value: undefined }) as const);
  let at = from;
  let buffer = new Uint8Array(chunks[at]!.length);
  let filled = 0;
  /** The chunk before, which is checked while the next one arrives; nothing when it is wrong. */
  let checked: Promise<Uint8Array<ArrayBuffer> | undefined> | undefined;
  try {
    for (let part = await read(); !part.done; part = await read()) {
      heard();
      for (let rest = part.value; rest.length > 0;) {
        if (at >= chunks.length) throw damaged();
        const taken = rest.subarray(0, buffer.length - filled);
        buffer.set(taken, filled);
        filled += taken.length;
        rest = rest.subarray(taken.length);
        if (filled < buffer.length) continue;
        const before = checked;
        checked = checkedChunk(buffer, chunks[at]!);
        if (before) {
          const chunk = await before;
          if (!chunk) return;
          yield chunk;
        }
        at += 1;
        filled = 0;
        buffer = new Uint8Array(chunks[at]?.length ?? 0);
      }
    }
    const last = await checked;
    if (last) yield last;
  } finally {
    await reader.cancel().catch(() => undefined);
  }
}

/** Ends an answer that brings nothing for a while: connections can die without a word. */
function silenceGuard(signal: AbortSignal | undefined, clock: Timers) {
  let silent = new AbortController();
  let stop = (): void => undefined;
  const heard = (): void => {
    stop();
    stop = clock.after(silenceMs, () => silent.abort());
  };
  return {
    /** For the next answer. */
    begin(): AbortSignal {
      silent = new AbortController();
      heard();
      return signal ? AbortSignal.any([signal, silent.signal]) : silent.signal;
    },
    heard,
    stop: () => stop(),
  };
}

async function checkedChunk(
  bytes: Uint8Array<ArrayBuffer>,
  { digest }: Chunk,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  return (await digestOf(bytes)) === digest ? bytes : undefined;
}

function damaged(): Error {
  return new WordedError("The file could not be downloaded. Please try again.");
}
