/*
 * Checks the typewriter hook against a faked clock, so each step is drawn on demand and no test
 * waits for real time.
 */
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useTypewriter } from "./use-typewriter.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function typewriter(text: string) {
  const { result, rerender } = renderHook(useTypewriter, { initialProps: text });
  /** One step at a time, as each begins with what the one before has drawn. */
  const pass = (steps: number) => {
    for (let step = 0; step < steps; step += 1) act(() => void vi.advanceTimersByTime(24));
    return result.current;
  };
  return { result, rerender, pass };
}

test("words are typed two letters at a time, go on with those that follow, and make way for others", () => {
  const { result, rerender, pass } = typewriter("Hi 🤖 there");
  // From "Hi" a step would end at index 4, between the two code units of the robot, so it goes on
  // to 5. The next one ends at 7, after the "t".
  expect([result.current, pass(1), pass(1), pass(1)]).toEqual(["", "Hi", "Hi 🤖", "Hi 🤖 t"]);
  rerender("Hi 🤖 there, Noor");
  // The longer text has 17 code units and 7 are drawn, so five steps finish it and the other four
  // change nothing.
  expect([result.current, pass(9)]).toEqual(["Hi 🤖 t", "Hi 🤖 there, Noor"]);
  rerender("What now?");
  expect([result.current, pass(1)]).toEqual(["", "Wh"]);
});

test("whoever wants less motion reads the whole text at once", () => {
  // The hook reads the preference once, when its state is created, so the mock has to be there
  // before it renders.
  vi.spyOn(window, "matchMedia").mockReturnValue({ matches: true } as MediaQueryList);
  expect(typewriter("Hello").result.current).toBe("Hello");
});
