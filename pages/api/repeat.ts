import { MethodOptions_IdempotencyLevel } from "@bufbuild/protobuf/wkt";
import { ConnectError } from "@connectrpc/connect";
import { onlineManager, type UseQueryResult } from "@tanstack/react-query";
import { wasRepeated } from "~/packages/agreed/repeated.ts";
import { isFromService } from "~/packages/agreed/retry-after.ts";
import { countSignIns } from "~/pages/platform/media.ts";
import { isConnectionLost, isTransientError } from "./errors.ts";
import type { PageTransport } from "./port-transport.ts";
import { wait } from "./wait.ts";

interface Repetition {
  readonly signal?: AbortSignal | undefined;
  /** How long a connection may be away before the call fails; a few seconds for somebody who waits for its answer. */
  readonly patienceMs?: number;
  /** When something last got through, by `performance.now()`. The patience begins anew after it. */
  readonly reachedAt?: () => number;
}

type Reading = Pick<UseQueryResult<unknown, unknown>, "data" | "error" | "failureCount" | "failureReason">;

const firstWaitMs = 300;
const longestWaitMs = 5000;
const longestReadWaitMs = 15_000;
const defaultPatienceMs = 3000;

/**
 * Repeats a call while connections break: the service may have acted and its answer got lost. For calls that the service
 * applies once however often they come, and for those that read.
 */
export async function repeatWhenLost<Answer>(
  call: (isAgain: boolean) => Promise<Answer>,
  { signal, patienceMs = defaultPatienceMs, reachedAt }: Repetition = {},
): Promise<Answer> {
  const signIns = countSignIns();
  let waitMs = firstWaitMs;
  let failingSince: number | undefined;
  for (let isAgain = false; ; isAgain = true) {
    try {
      return await call(isAgain);
    } catch (error) {
      const now = performance.now();
      if (failingSince === undefined || (reachedAt && reachedAt() > failingSince)) failingSince = now;
      const isTooLate = now + waitMs - failingSince > patienceMs;
      if (!isConnectionLost(error) || wasRepeated(error) || signal?.aborted || isTooLate) throw error;
      await wait(waitMs, signal);
      // It would be done in the name of whoever has signed in since.
      if (countSignIns() !== signIns) throw error;
    }
    waitMs = Math.min(waitMs * 2, longestWaitMs);
  }
}

/** So often in a row a reading may be lost before people are told. */
export const quietTries = 3;

/**
 * For a query that nobody can ask to begin again: it goes on until the service has answered, whatever that says.
 */
export const untilAnswered = {
  retry: (_failures: number, error: unknown): boolean => isConnectionLost(error) || isTransientError(error),
  retryDelay: (failures: number): number => Math.min(firstWaitMs * 2 ** failures, longestReadWaitMs),
};

/** Why a reading has failed, or seems to; what is read until it's answered goes on meanwhile. */
export function failureOf(reading: Reading): unknown {
  const isLost = reading.data === undefined && reading.failureCount > quietTries;
  return reading.error ?? (isLost ? reading.failureReason : null);
}

/** For somebody who stands by and can begin again: without a network it fails at once. */
export function repeatWhileOnline<Answer>(
  call: () => Promise<Answer>,
  signal?: AbortSignal,
): Promise<Answer> {
  return repeatWhenLost(call, { signal, patienceMs: onlineManager.isOnline() ? defaultPatienceMs : 0 });
}

/** Repeats by itself each call that the schema calls idempotent: the service applies it once, however often it comes. */
export function repeatIdempotent(transport: PageTransport): PageTransport {
  return {
    ...transport,
    unary(method, signal, ...call) {
      const send = () => transport.unary(method, signal, ...call);
      return method.idempotency === MethodOptions_IdempotencyLevel.IDEMPOTENT
        ? repeatWhileOnline(send, signal)
        : send();
    },
  };
}

/** What was wanted when an answer got lost; it may have been done. */
const unanswered = new Set<string>();

/**
 * For what can be done only once, such as inviting or removing somebody. After a try whose answer got lost, however long
 * ago, a refusal because it is done already is what was wanted; then there is no answer to give.
 */
export async function doOnce<Answer>(
  wanted: string,
  call: () => Promise<Answer>,
  isDoneAlready: (error: unknown) => boolean,
): Promise<Answer | undefined> {
  const answer = await repeatWhileOnline(() =>
    noticeLoss(call, () => unanswered.add(wanted)).catch((error: unknown) => {
      if ((unanswered.has(wanted) || wasRepeated(error)) && isDoneAlready(error)) return undefined;
      throw error;
    }),
  );
  unanswered.delete(wanted);
  return answer;
}

/** The ids of messages whose answer got lost, by what they say. */
const unheard = new Map<string, { readonly requestId: string; readonly at: number }>();
/** Whoever says the same later than this means it anew. */
const pressAgainMs = 5 * 60_000;

/** Sends a message under an id of its own. After an answer got lost, the next press sends the same one again. */
export async function underOneId<Answer>(
  message: string,
  send: (requestId: string) => Promise<Answer>,
): Promise<Answer> {
  const earlier = unheard.get(message);
  unheard.delete(message);
  const isAgain = earlier !== undefined && performance.now() - earlier.at < pressAgainMs;
  const requestId = isAgain ? earlier.requestId : crypto.randomUUID();
  return noticeLoss(
    () => send(requestId),
    () => unheard.set(message, { requestId, at: performance.now() }),
  );
}

/** Tells when the service said nothing about a call that may have reached it, so that it may have acted. */
export async function noticeLoss<Answer>(call: () => Promise<Answer>, onLost: () => void): Promise<Answer> {
  const isOnline = onlineManager.isOnline();
  try {
    return await call();
  } catch (error) {
    if (isOnline && !(error instanceof ConnectError && isFromService(error))) onLost();
    throw error;
  }
}
