/*
 * Tests followStream under fake timers: its growing waits, the silence limit, the delayed notice
 * of a break, waits set by the service, account restrictions, and the two ways it ends. The follow
 * helper stands in for a real stream and records every attempt with its heard and fail functions,
 * so a test decides when a message arrives or the stream breaks. Because waits are partly random,
 * the tests check their bounds rather than exact times.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { followStream } from "./follow-stream.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Carries no retry-after and no final code, so it leads to the ordinary backoff.
 */
const broken = new ConnectError("broken", Code.Unavailable);

/** A followed stream whose messages and end the test decides. */
function follow() {
  const end = new AbortController();
  // Ends the loop even when a test fails halfway, so that no attempt outlives its test.
  onTestFinished(() => end.abort());
  const attempts: { heard: () => void; fail: (error: unknown) => void; signal: AbortSignal }[] = [];
  const retrying = vi.fn<(error: unknown) => void>();
  const rejected = vi.fn<(error: unknown) => void>();
  const ended = followStream(end.signal, { retrying, rejected }, (signal, heard) => {
    // Never resolves: an attempt ends only when the test fails it or its signal aborts.
    return new Promise((_, fail) => {
      signal.addEventListener("abort", () => fail(signal.reason as Error));
      attempts.push({ heard, fail, signal });
    });
  });
  return { end, attempts, retrying, rejected, ended, last: () => attempts.at(-1)! };
}

test("waits longer after every failure, and starts over once something was heard", async () => {
  const { attempts, last } = follow();
  // A wait lies between half of the backoff and all of it. For 250 that is 125 to 250 ms, so
  // nothing may open by 124 ms and the next attempt must be there by 250 ms.
  for (const most of [250, 500, 1000, 2000, 4000, 5000, 5000]) {
    const before = attempts.length;
    last().fail(broken);
    await vi.advanceTimersByTimeAsync(most / 2 - 1);
    expect(attempts).toHaveLength(before);
    await vi.advanceTimersByTimeAsync(most / 2 + 1);
    expect(attempts).toHaveLength(before + 1);
  }
  last().heard();
  last().fail(broken);
  await vi.advanceTimersByTimeAsync(250);
  // The first attempt, seven from the loop, and one within 250 ms because heard reset the backoff
  // from 5000.
  expect(attempts).toHaveLength(9);
});

test("gives up a stream that is silent for 25 seconds", async () => {
  const { attempts } = follow();
  await vi.advanceTimersByTimeAsync(20_000);
  attempts[0]!.heard();
  // The message at 20 seconds restarted the limit, which now runs out at 45 seconds; this stops 1
  // ms short of it.
  await vi.advanceTimersByTimeAsync(24_999);
  expect(attempts[0]!.signal.aborted).toBe(false);
  // 1 ms to reach the limit, and up to 250 ms of backoff before the second attempt.
  await vi.advanceTimersByTimeAsync(251);
  expect(attempts[0]!.signal.aborted).toBe(true);
  expect(attempts).toHaveLength(2);
});

test("says nothing of a break that mends itself within two seconds", async () => {
  const { retrying, last } = follow();
  last().heard();
  last().fail(broken);
  await vi.advanceTimersByTimeAsync(1000);
  // Heard on the reopened stream, which cancels the notice due at 2000 ms.
  last().heard();
  await vi.advanceTimersByTimeAsync(5000);
  expect(retrying).not.toHaveBeenCalled();

  last().fail(broken);
  await vi.advanceTimersByTimeAsync(1999);
  expect(retrying).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(retrying).toHaveBeenCalledExactlyOnceWith(broken);
  // This attempt had heard nothing, so its failure is told at once instead of after two seconds.
  last().fail(broken);
  // Moves no time, but lets the rejected promise reach followStream.
  await vi.advanceTimersByTimeAsync(0);
  expect(retrying).toHaveBeenCalledTimes(2);
});

test("waits as long as the service asks, without a word", async () => {
  const { attempts, retrying, last } = follow();
  last().fail(new ConnectError("later", Code.Unavailable, { "retry-after": "30" }));
  // A wait set by the service is taken exactly, without the random part.
  await vi.advanceTimersByTimeAsync(29_999);
  expect(attempts).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(attempts).toHaveLength(2);
  expect(retrying).not.toHaveBeenCalled();
});

test("comes back by itself after an account's restriction, and asks seldom until then", async () => {
  const { attempts, retrying, rejected, last } = follow();
  // With its code and request id this error would be final; the restriction's error code exempts
  // it.
  const restricted = new ConnectError("restricted", Code.PermissionDenied, {
    "x-request-id": "1",
    "x-zumo-error-code": "account_restricted",
  });
  last().fail(restricted);
  await vi.advanceTimersByTimeAsync(29_999);
  expect(attempts).toHaveLength(1);
  // The backoff of 60 seconds gives a wait of 30 to 60, so the test jumps to whenever the timer
  // falls.
  await vi.advanceTimersToNextTimerAsync();
  expect(attempts).toHaveLength(2);
  expect(retrying).toHaveBeenCalledExactlyOnceWith(restricted);
  expect(rejected).not.toHaveBeenCalled();
});

test("ends for good when the stream can't be had, and quietly when its follower leaves", async () => {
  const refused = follow();
  const gone = new ConnectError("gone", Code.NotFound, { "x-request-id": "1" });
  // A gateway on the way, and a message that broke off, fail with codes that would end it.
  for (const code of [Code.Unauthenticated, Code.PermissionDenied, Code.InvalidArgument]) {
    // Without a request id these codes don't count as the service's own answer, so each one is
    // retried.
    refused.last().fail(new ConnectError("stray", code));
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(refused.attempts).toHaveLength(4);
  refused.last().fail(gone);
  await refused.ended;
  expect(refused.rejected).toHaveBeenCalledExactlyOnceWith(gone);

  const left = follow();
  left.end.abort();
  await left.ended;
  expect([left.retrying, left.rejected].flatMap((told) => told.mock.calls)).toEqual([]);
  // Neither the silence limit nor a delayed notice may be left running.
  expect(vi.getTimerCount()).toBe(0);
});
