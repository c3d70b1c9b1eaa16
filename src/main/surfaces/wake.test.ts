import { expect, test } from "vitest";
import { wakeNotice } from "./wake.ts";

test("unlocking right after waking is one waking, also when the clock was set back", () => {
  const times = [100_000, 104_999, 96_000, 94_000];
  const heard: number[] = [];
  let now = 0;
  const woke = wakeNotice(
    () => void heard.push(now),
    () => now,
  );
  for (now of times) woke();
  expect(heard).toEqual([100_000, 94_000]);
});
