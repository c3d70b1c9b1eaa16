/*
 * Drives AnalyticsQueue with a Map as its storage and a fake clock, so that waits of minutes or
 * days take no time and their lengths can be checked exactly. Each test records events through
 * track, setUser and setScreen, moves the clock, then compares what reached send with what is
 * still stored.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Screen, type AnalyticsEvent } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { AnalyticsQueue } from "./queue.ts";

const viewed = { case: "appForegrounded", value: {} } as const;

// The fake timers also replace Date, so Date.now and the queue's timeouts advance together.
beforeEach(() => void vi.useFakeTimers({ now: 1_800_000_000_000 }));
afterEach(() => void vi.useRealTimers());

function queueWith(
  send: (events: readonly AnalyticsEvent[]) => Promise<unknown>,
  stored = new Map<string, string>(),
) {
  const queue = new AnalyticsQueue({
    storage: {
      get: (key) => stored.get(key),
      set: (key, value) => void stored.set(key, value),
      remove: (key) => void stored.delete(key),
      keys: (prefix) => [...stored.keys()].filter((key) => key.startsWith(prefix)),
    },
    now: Date.now,
    isVisible: () => true,
    send,
  });
  // The prefix leaves out the stored count and visit, so only events are counted.
  const waiting = () => [...stored.keys()].filter((key) => key.startsWith("zumo.analytics.e.")).length;
  return { queue, stored, waiting };
}

test("events wait for the first real screen, then go out in order", async () => {
  const send = vi.fn(async (_events: readonly AnalyticsEvent[]) => {});
  const { queue, waiting } = queueWith(send);
  queue.track(viewed);
  // The flush timer fires in this minute, but without a launched screen the flush returns before
  // it reads the storage.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(send).not.toHaveBeenCalled();

  queue.setScreen(Screen.CHAT);
  await vi.advanceTimersByTimeAsync(10_000);
  const events = send.mock.calls[0]![0];
  // The event tracked before the screen keeps its place; setScreen then adds the launch and the
  // view, in that order.
  expect(events.map(({ kind }) => kind.case)).toEqual(["appForegrounded", "appLaunched", "screenViewed"]);
  expect(events.map(({ seq }) => seq)).toEqual([1n, 2n, 3n]);
  expect(new Set(events.map(({ visitId }) => visitId)).size).toBe(1);
  expect(waiting()).toBe(0);
});

// A letter, nothing at all, a sign, and more than 18 digits each fail the pattern for the count,
// so the launch gets 1 and the view 2.
test.each(["12x", "", "-5", "9".repeat(40)])("a damaged count of events, %j, begins again", async (count) => {
  const send = vi.fn(async (_events: readonly AnalyticsEvent[]) => {});
  const { queue } = queueWith(send, new Map([["zumo.analytics.seq", count]]));
  queue.setScreen(Screen.CHAT);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(send.mock.calls[0]![0].map(({ seq }) => seq)).toEqual([1n, 2n]);
});

test("the twentieth event sends at once", async () => {
  const send = vi.fn(async () => {});
  const { queue } = queueWith(send);
  queue.setScreen(Screen.CHAT);
  // setScreen has recorded two events and the loop adds 17, which makes 19. The next one reaches
  // the limit of 20.
  for (let count = 2; count < 19; count += 1) queue.track(viewed);
  await vi.advanceTimersByTimeAsync(1);
  expect(send).not.toHaveBeenCalled();
  queue.track(viewed);
  await vi.advanceTimersByTimeAsync(1);
  expect(send).toHaveBeenCalledOnce();
});

test("a failing service keeps the events and is asked ever more rarely; a refused batch is dropped", async () => {
  const times: number[] = [];
  let answer: () => void = () => {
    throw new ConnectError("down", Code.Unavailable);
  };
  const { queue, waiting } = queueWith(async () => {
    times.push(Date.now());
    answer();
  });
  queue.setScreen(Screen.CHAT);
  // The first attempt comes at 10 seconds and the others follow each wait. The last wait would
  // double to 960 seconds but is held at 900; the extra millisecond lets that attempt finish.
  await vi.advanceTimersByTimeAsync(10_000 + 30_000 + 60_000 + 120_000 + 240_000 + 480_000 + 900_000 + 1);
  const gaps = times.slice(1).map((time, index) => (time - times[index]!) / 1000);
  expect(gaps).toEqual([30, 60, 120, 240, 480, 900]);
  // The launch and the screen view, kept through seven failed attempts.
  expect(waiting()).toBe(2);

  answer = () => {
    throw new ConnectError("bad", Code.InvalidArgument);
  };
  await vi.advanceTimersByTimeAsync(900_000);
  expect(waiting()).toBe(0);
});

test("one person's events are never sent for another", async () => {
  const send = vi.fn(async (_events: readonly AnalyticsEvent[]) => {});
  const { queue, waiting } = queueWith(send);
  queue.setUser("ada");
  queue.track(viewed);
  queue.setUser("");
  queue.setScreen(Screen.SIGN_IN);
  await vi.advanceTimersByTimeAsync(10_000);
  // With nobody signed in, only events without a user go out: the launch and the view. The one
  // recorded for "ada" stays stored.
  expect(send.mock.calls[0]![0]).toHaveLength(2);
  expect(waiting()).toBe(1);

  queue.setUser("grace");
  await vi.advanceTimersByTimeAsync(10_000);
  // For "grace" the flush removes the event of "ada" and finds nothing left to send.
  expect(send).toHaveBeenCalledOnce();
  expect(waiting()).toBe(0);
});

test("old and surplus events leave the queue, and a half hour of rest starts a new visit", async () => {
  const sent: AnalyticsEvent[] = [];
  const { queue, waiting } = queueWith(async (events) => void sent.push(...events));
  // Nothing is trimmed before the launch, so all 1100 stay stored until the first flush that gets
  // through.
  for (let count = 0; count < 1100; count += 1) queue.track(viewed);
  await vi.advanceTimersByTimeAsync(30 * 60_000);
  // Exactly half an hour after the last event still belongs to the same visit; the extra
  // millisecond in the next wait begins another.
  queue.track(viewed);
  await vi.advanceTimersByTimeAsync(30 * 60_000 + 1);
  queue.setScreen(Screen.CHAT);
  await vi.advanceTimersByTimeAsync(60_000);
  // 1103 events were recorded: 1100, one more, the launch and the view. The oldest 103 are dropped
  // and the rest leave in ten batches, one second apart.
  expect(sent).toHaveLength(1000);
  expect(new Set(sent.map(({ visitId }) => visitId)).size).toBe(2);

  queue.track(viewed);
  queue.setUser("ada");
  // Moves the clock without running timers, so the waiting flush finds an event older than seven
  // days and removes it unsent.
  vi.setSystemTime(Date.now() + 8 * 24 * 60 * 60_000);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(sent).toHaveLength(1000);
  expect(waiting()).toBe(0);
});
