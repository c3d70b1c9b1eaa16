import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { usePieceFrames } from "./use-piece-frames.ts";

const piece = {
  duration: 9,
  width: 1280,
  height: 720,
  chapters: [{ seg: "one", title: "One", start: 0, end: 9 }],
};

test("a version that was left before it could be seen is loaded anew when it is chosen again", () => {
  const { result, rerender } = renderHook(usePieceFrames, { initialProps: "second" });
  act(() => void result.current.load("second", "motion/ready", piece));
  rerender("first");
  expect(result.current.mounted).toEqual(["second", "first"]);
  rerender("second");
  // Its frame would tell only now that it is ready, and never again.
  expect(result.current.mounted).toEqual(["second"]);
});
