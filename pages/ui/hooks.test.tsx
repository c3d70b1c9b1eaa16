import { act, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { useFlash, usePersistedFlag } from "./hooks.ts";

afterEach(() => void vi.useRealTimers());

test("a flash ends at the time that its first trigger set", () => {
  vi.useFakeTimers();
  const { result } = renderHook(() => useFlash());
  act(() => result.current[1]());
  act(() => void vi.advanceTimersByTime(1000));
  act(() => result.current[1]());
  expect(result.current[0]).toBe(true);
  act(() => void vi.advanceTimersByTime(500));
  expect(result.current[0]).toBe(false);
});

test("a remembered flag changes in every component at once, and on the device", () => {
  window.localStorage.setItem("flag.odd", "yes");
  expect(renderHook(() => usePersistedFlag("flag.odd", true)).result.current[0]).toBe(false);

  const first = renderHook(() => usePersistedFlag("flag.shared"));
  const second = renderHook(() => usePersistedFlag("flag.shared", true));
  expect([first, second].map(({ result }) => result.current[0])).toEqual([false, false]);
  act(() => first.result.current[1](true));
  expect(second.result.current[0]).toBe(true);
  expect(window.localStorage.getItem("flag.shared")).toBe("on");
});

test("a flag still works for the page where storage is refused", () => {
  vi.spyOn(window, "localStorage", "get").mockImplementation(() => {
    throw new DOMException("refused", "SecurityError");
  });
  const { result } = renderHook(() => usePersistedFlag("flag.refused", true));
  expect(result.current[0]).toBe(true);
  act(() => result.current[1](false));
  expect(result.current[0]).toBe(false);
});
