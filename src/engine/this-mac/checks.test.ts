/*
 * Drives `watched` with fake timers and answers each question by hand, through the resolvers
 * collected in `answers`. The length of that list tells how often it has asked.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { wallClock } from "~/packages/engine/clock.ts";
import { watched } from "./checks.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a check runs only while somebody watches, and refreshes fold into one", async () => {
  const answers: ((answer: unknown) => void)[] = [];
  const changed = vi.fn<() => void>();
  const log = vi.fn<(event: string, details?: object) => Promise<void>>(async () => {});
  const check = watched({
    ask: () => new Promise((resolve) => answers.push(resolve)),
    read: (answer) => (typeof answer === "string" ? answer : undefined),
    nextMs: (current) => (current === "on" ? 30_000 : 2000),
    event: "check",
    log,
    clock: wallClock,
    changed,
  });
  const answer = async (value: unknown) => {
    answers.at(-1)!(value);
    // Advancing by nothing still lets promises settle and runs a timer of 0 ms, which is how a
    // folded refresh asks again.
    await vi.advanceTimersByTimeAsync(0);
  };

  check.refresh();
  expect(answers).toHaveLength(0);
  const end = check.watch();
  check.refresh();
  check.refresh();
  await answer("off");
  // One question from `watch`, and one for both refreshes that came while it was open.
  expect(answers).toHaveLength(2);
  await answer("on");
  await vi.advanceTimersByTimeAsync(29_999);
  expect(answers).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(1);
  expect(answers).toHaveLength(3);

  await answer({ error: "it hangs" });
  expect([check.current(), check.failing()]).toEqual(["on", true]);
  expect(log).toHaveBeenCalledExactlyOnceWith("check", { error: "it hangs" });
  // "off", "on" and the failure each changed something.
  expect(changed).toHaveBeenCalledTimes(3);
  check.refresh();
  end();
  // The fourth question was open when the last watcher left. Its answer still counts and ends the
  // failure, but no fifth follows.
  await answer("on");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(answers).toHaveLength(4);
  expect(check.failing()).toBe(false);
});
