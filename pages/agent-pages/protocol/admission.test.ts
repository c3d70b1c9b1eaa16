import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createCallLimiter } from "./call-limiter.ts";
import { createReadQueue } from "./read-queue.ts";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test("twenty calls fit into any one second, and four of them stay free of reads", () => {
  const take = createCallLimiter();
  const all = (count: number, reserve?: number) =>
    Array.from({ length: count }, () => take(reserve)).filter(Boolean).length;
  expect([all(17, 4), all(5)]).toEqual([16, 4]);
  vi.advanceTimersByTime(999);
  expect(take()).toBe(false);
  vi.advanceTimersByTime(1);
  expect(all(21)).toBe(20);
});

test("a read starts once another has ended and the second has passed", async () => {
  const queue = createReadQueue(createCallLimiter());
  const started: (() => void)[] = [];
  for (let read = 0; read < 17; read++)
    void queue.place()?.then((release) => release && started.push(release));
  await vi.advanceTimersByTimeAsync(2000);
  expect(started).toHaveLength(16);
  // A second release must not free a second place.
  started[0]!();
  started[0]!();
  void queue.place()?.then((release) => release && started.push(release));
  await vi.advanceTimersByTimeAsync(2000);
  expect(started).toHaveLength(17);
});

test("what is at hand waits for no other read", async () => {
  const queue = createReadQueue(createCallLimiter());
  for (let read = 0; read < 40; read++) void queue.place();
  const started = vi.fn();
  void queue.place(true)?.then(started);
  await vi.advanceTimersByTimeAsync(0);
  expect(started).toHaveBeenCalledOnce();
  queue.drop();
});

test("a thousand reads wait at most, and none once the frame has gone", async () => {
  const queue = createReadQueue(createCallLimiter());
  const places = Array.from({ length: 1017 }, () => queue.place());
  expect(places.findIndex((place) => !place)).toBe(1016);
  queue.drop();
  const turns = await Promise.all(places.flatMap((place) => place ?? []));
  expect(turns.filter(Boolean)).toHaveLength(16);
  expect(vi.getTimerCount()).toBe(0);
});
