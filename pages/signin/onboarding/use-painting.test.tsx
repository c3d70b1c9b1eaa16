/*
 * Checks on a fake clock that colours painted one after the other each end at their own time.
 */
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { usePainting } from "./use-painting.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a further colour doesn't hold up the one before it", () => {
  const { result } = renderHook(() => usePainting());
  const paint = (color: string) => act(() => result.current[1](color));
  const pass = (milliseconds: number) => act(() => void vi.advanceTimersByTime(milliseconds));
  paint("#111111");
  pass(1000);
  paint("#222222");
  expect([...result.current[0]]).toEqual(["#111111", "#222222"]);
  // The clock now stands at 1500 ms, where the first colour ends; the second began at 1000 and
  // runs until 2500.
  pass(500);
  expect([...result.current[0]]).toEqual(["#222222"]);
  pass(1000);
  expect(result.current[0].size).toBe(0);
});
