import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isReturnAddress } from "./return-address.ts";
import { useSettledFocus } from "./settled-focus.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a press that comes with the window can't confirm anything", () => {
  const hasFocus = vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const { result } = renderHook(() => useSettledFocus(true));
  const pass = (milliseconds: number) => act(() => void vi.advanceTimersByTime(milliseconds));
  const tell = (event: "focus" | "blur") => act(() => void window.dispatchEvent(new Event(event)));
  pass(499);
  expect(result.current).toBe(false);
  pass(1);
  expect(result.current).toBe(true);

  tell("blur");
  expect(result.current).toBe(false);
  pass(5000);
  tell("focus");
  expect(result.current).toBe(false);
  pass(500);
  expect(result.current).toBe(true);

  hasFocus.mockReturnValue(false);
  act(() => void document.dispatchEvent(new Event("visibilitychange")));
  pass(5000);
  expect(result.current).toBe(false);
});

test.each([
  ["https://storyboard.example/callback", true],
  ["http://127.0.0.1:5123/callback", true],
  ["storyboard://callback", true],
  ["com.example.storyboard:/callback", true],
  ["javascript:alert(1)", false],
  [" java\nscript:alert(1)", false],
  ["DATA:text/html,<script>1</script>", false],
  ["file:///etc/passwd", false],
  ["/settings", false],
])("a program may be returned to at %j: %s", (address, isAllowed) => {
  expect(isReturnAddress(address)).toBe(isAllowed);
});
