import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { soundRenderScheduler } from "./render-scheduler.ts";
import type { RenderedSound } from "./samples.ts";
import type { SoundDesign } from "./sound-design.ts";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const silence = [new Float32Array(1), new Float32Array(1)] as const;
const sound: RenderedSound = { channels: silence, sampleRate: 48_000 };
const design = (duration: number): SoundDesign => ({ duration, cues: [], missing: [] });

/** Renders take a second each, and give nothing once they are cancelled. Those of 13 seconds fail. */
function start() {
  const started: number[] = [];
  const done: string[] = [];
  const scheduler = soundRenderScheduler(
    (key, rendered) => done.push(rendered ? key : `${key} failed`),
    200,
    async ({ duration }, cancelled) => {
      started.push(duration);
      await new Promise((resolve) => {
        setTimeout(resolve, 1000);
      });
      if (duration === 13) throw new Error("No such luck");
      // Like a real render, it asks only after its work whether it is still wanted, so a replaced
      // one takes its full second.
      return cancelled?.() ? undefined : sound;
    },
  );
  return { scheduler, started, done };
}

test("wishes that follow each other lead to one render, of the last", async () => {
  const { scheduler, started, done } = start();
  scheduler.want("a", design(1));
  await vi.advanceTimersByTimeAsync(150);
  scheduler.want("b", design(2));
  await vi.advanceTimersByTimeAsync(150);
  expect(started).toEqual([]);
  // The same key leaves the timer alone: b starts at 350 ms and is done at 1350, just when the
  // next advance ends. A restarted delay would end too late.
  scheduler.want("b", design(2));
  await vi.advanceTimersByTimeAsync(1050);
  expect([started, done]).toEqual([[2], ["b"]]);
});

test("a newer wish replaces the render that runs, one at a time", async () => {
  const { scheduler, started, done } = start();
  scheduler.want("a", design(1));
  await vi.advanceTimersByTimeAsync(700);
  scheduler.want("b", design(2));
  await vi.advanceTimersByTimeAsync(500);
  // At 1200 ms the render of a has just ended. Its result is dropped, and b starts after another
  // delay, at 1400.
  expect(started).toEqual([1]);
  await vi.advanceTimersByTimeAsync(1300);
  expect([started, done]).toEqual([[1, 2], ["b"]]);
});

test("after a failure the next sound is rendered", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const { scheduler, done } = start();
  scheduler.want("a", design(13));
  await vi.advanceTimersByTimeAsync(1300);
  // The failure is logged but still reported as done, which also frees the scheduler for b.
  expect(log).toHaveBeenCalledOnce();
  scheduler.want("b", design(2));
  await vi.advanceTimersByTimeAsync(1300);
  expect(done).toEqual(["a failed", "b"]);
  log.mockRestore();
});

test("nothing comes after the end", async () => {
  const { scheduler, started, done } = start();
  scheduler.want("a", design(1));
  await vi.advanceTimersByTimeAsync(700);
  // The render of a is under way here and ends at 1200 ms, yet must not be reported.
  scheduler.stop();
  scheduler.want("b", design(2));
  await vi.advanceTimersByTimeAsync(5000);
  expect([started, done]).toEqual([[1], []]);
});
