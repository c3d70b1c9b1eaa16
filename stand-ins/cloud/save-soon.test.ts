/*
 * Checks with fake timers how often `saveSoon` writes.
 */
import { expect, test, vi } from "vitest";
import { saveSoon } from "./save-soon.ts";

test("many changes make one write, the end makes the last, and nothing is written after it", () => {
  vi.useFakeTimers();
  const write = vi.fn<() => void>();
  const { changed, close } = saveSoon(write);
  changed();
  changed();
  expect(write).not.toHaveBeenCalled();
  vi.runAllTimers();
  expect(write).toHaveBeenCalledTimes(1);

  // `close` writes at once in place of the waiting timer; the change after it starts none, so 2
  // writes and not 3.
  changed();
  close();
  changed();
  vi.runAllTimers();
  expect(write).toHaveBeenCalledTimes(2);
});
