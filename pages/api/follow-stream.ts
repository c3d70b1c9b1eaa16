import { Code, ConnectError } from "@connectrpc/connect";
import { errorCode, isFromService, retryAfterMs } from "~/packages/agreed/retry-after.ts";
import { wait } from "./wait.ts";

export interface FollowCallbacks {
  /** The stream broke and is opened again; not called for breaks too short to notice. */
  readonly retrying?: (error: unknown) => void;
  /** The stream can't be had, and is not tried again. */
  readonly rejected?: (error: unknown) => void;
  /** Whether opening the stream again would fail the same way; by its code, unless this says otherwise. */
  readonly isFinal?: (error: unknown) => boolean;
}

const idleGuardMs = 25_000;
const firstBackoffMs = 250;
const longestBackoffMs = 5000;
/** As often as the session is asked whether the restriction was lifted. */
const restrictedBackoffMs = 60_000;
const noticeDelayMs = 2000;

const finalCodes: ReadonlySet<Code> = new Set([
  Code.Unauthenticated,
  Code.PermissionDenied,
  Code.NotFound,
  Code.InvalidArgument,
]);

/**
 * Keeps a stream open until the signal aborts. `attempt` opens it with the signal it is given, reads it,
 * and calls `heard` for every message before handling it.
 */
export async function followStream(
  signal: AbortSignal,
  { retrying, rejected, isFinal = isFinalWatchError }: FollowCallbacks,
  attempt: (signal: AbortSignal, heard: () => void) => Promise<void>,
): Promise<void> {
  const notice = retryNotice();
  let backoffMs = firstBackoffMs;
  while (!signal.aborted) {
    const guard = silenceGuard();
    const heard = (): void => {
      guard.heard();
      notice.heard();
      backoffMs = firstBackoffMs;
    };
    let heldMs: number | undefined;
    try {
      await attempt(AbortSignal.any([signal, guard.signal]), heard);
    } catch (error) {
      if (signal.aborted) break;
      if (isFinal(error)) {
        rejected?.(error);
        break;
      }
      if (isRestricted(error)) backoffMs = restrictedBackoffMs;
      heldMs = retryAfterMs(error);
      if (heldMs === undefined) notice.failed(() => retrying?.(error));
      else notice.stop();
    } finally {
      guard.stop();
    }
    await wait(heldMs ?? backoffMs * (0.5 + Math.random() / 2), signal).catch(() => undefined);
    if (heldMs === undefined) backoffMs = Math.min(backoffMs * 2, longestBackoffMs);
  }
  notice.stop();
}

/** Only the service knows that a stream can't be had. */
export function isFinalWatchError(error: unknown): boolean {
  if (isRestricted(error)) return false;
  return error instanceof ConnectError && isFromService(error) && finalCodes.has(error.code);
}

/** An account's restriction says nothing about the stream, and may be lifted again. */
function isRestricted(error: unknown): boolean {
  return errorCode(error) === "account_restricted";
}

/** Holds the notice of a break back for a moment when the stream had worked: most come back at once. */
function retryNotice() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasHeard = false;
  const stop = (): void => clearTimeout(timer);
  return {
    failed(run: () => void): void {
      stop();
      if (wasHeard) timer = setTimeout(run, noticeDelayMs);
      else run();
      wasHeard = false;
    },
    heard(): void {
      stop();
      wasHeard = true;
    },
    stop,
  };
}

/** Aborts an attempt that hears nothing: a connection can die without a word. */
function silenceGuard() {
  const guard = new AbortController();
  const abort = (): void => guard.abort(new ConnectError("silent stream", Code.DeadlineExceeded));
  let timer = setTimeout(abort, idleGuardMs);
  return {
    signal: guard.signal,
    heard(): void {
      clearTimeout(timer);
      if (!guard.signal.aborted) timer = setTimeout(abort, idleGuardMs);
    },
    /** Also lets go of a stream that its reader left. */
    stop(): void {
      clearTimeout(timer);
      guard.abort();
    },
  };
}
