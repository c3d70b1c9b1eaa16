import { beforeEach, expect, test, vi } from "vitest";
import { followPageHeight } from "./frame-height.ts";

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

function frame() {
  const heights: number[] = [];
  const expand = vi.fn<() => void>();
  return { heights, expand, ...followPageHeight((height) => heights.push(height), expand) };
}

test("a frame is as tall as its page, within limits", () => {
  const { report, heights } = frame();
  for (const height of [300.2, 20, 30_000]) {
    vi.advanceTimersByTime(1000);
    report(height);
  }
  expect(heights).toEqual([301, 160, 20_000]);
});

test("a page that fills its frame exactly gets more room to show whether it would always do that", () => {
  const { report, heights, expand } = frame();
  report(160);
  expect(heights).toEqual([200]);
  vi.advanceTimersByTime(500);
  expect(heights).toEqual([200, 160]);
  expect(expand).not.toHaveBeenCalled();
});

test("a page that grows with its frame gets a fixed height", () => {
  const { report, heights, expand } = frame();
  report(180);
  vi.advanceTimersByTime(20);
  report(200);
  expect(heights).toEqual([180]);
  expect(expand).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(2000);
  expect(heights).toEqual([180]);
});
