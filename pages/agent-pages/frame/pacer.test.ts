import { afterEach, expect, test, vi } from "vitest";
import { createPacer } from "./pacer.ts";

afterEach(() => void vi.useRealTimers());

test("however fast a page sends, the app gets a few messages at a time, all of them and in order", () => {
  vi.useFakeTimers();
  const passed: unknown[] = [];
  const send = createPacer((length) => {
    passed.push(length);
    return length as number;
  });
  const small = Array.from({ length: 100 }, (_, index) => index);
  for (const length of [...small, 300_000, 1, 2]) send(length);
  const counts = [passed.length];
  while (vi.getTimerCount() > 0) {
    vi.advanceTimersToNextTimer();
    counts.push(passed.length);
  }
  expect(counts).toEqual([40, 80, 101, 103, 103]);
  expect(passed).toEqual([...small, 300_000, 1, 2]);
});
