/*
 * Drives `shareAudio` with a fake context whose suspensions stay pending until the test completes
 * them, which opens the gap where a new user can arrive.
 */
import { expect, test } from "vitest";
import { shareAudio } from "./sound-setting.ts";

/** Stands for the browser's context: a suspension completes when the test says so. */
function slowContext() {
  const waiting: (() => void)[] = [];
  const context = {
    state: "running",
    suspend: () => new Promise<void>((resolve) => waiting.push(resolve)),
    resume: async () => {
      context.state = "running";
    },
  };
  const finishSuspending = () => {
    // Emptying the list first means a suspension completes only once.
    for (const resolve of waiting.splice(0)) {
      context.state = "suspended";
      resolve();
    }
  };
  return { context, finishSuspending };
}

test("the context sleeps when its last user lets go, and wakes for one who came meanwhile", async () => {
  const { context, finishSuspending } = slowContext();
  let opened = 0;
  const audio = shareAudio(() => {
    opened += 1;
    return context as unknown as AudioContext;
  });
  expect(audio.get(false)).toBeUndefined();
  expect(audio.get()).toBe(audio.get());
  expect(opened).toBe(1);

  const [first, second] = [audio.hold(), audio.hold()];
  first();
  // Letting go twice counts once: `second` still holds the context, so it keeps running.
  first();
  finishSuspending();
  expect(context.state).toBe("running");

  second();
  // Arrives while the suspension is pending. It then completes, and the context has to be resumed
  // afterwards, hence the polling.
  const third = audio.hold();
  finishSuspending();
  await expect.poll(() => context.state).toBe("running");

  third();
  finishSuspending();
  await Promise.resolve();
  expect(context.state).toBe("suspended");
});
