import { renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { runWakeListeners } from "~/pages/platform/adapter.ts";
import { useDeadline } from "./use-deadline.ts";

afterEach(() => vi.useRealTimers());

const dayMs = 86_400_000;

test("a time that came while the computer slept is noticed as it wakes, and once only", () => {
  vi.useFakeTimers();
  const reached = vi.fn();
  renderHook(() => useDeadline(Date.now() + 60 * dayMs, reached));
  vi.advanceTimersByTime(30 * dayMs);
  expect(reached).not.toHaveBeenCalled();
  vi.setSystemTime(Date.now() + 31 * dayMs);
  for (let wakings = 0; wakings < 2; wakings += 1) {
    runWakeListeners();
    vi.advanceTimersByTime(0);
  }
  expect(reached).toHaveBeenCalledOnce();
});
