import { renderHook } from "@testing-library/react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { PageUse } from "../protocol/messages.ts";
import { usePageUse } from "./use-page-use.ts";

beforeEach(() => {
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

/** Each step is where the person is, and what the page says then. */
function holdsAfter(...steps: readonly (readonly [place: "page" | "chat", use: PageUse])[]) {
  const frame = document.body.appendChild(document.createElement("button"));
  onTestFinished(() => frame.remove());
  const onHold = vi.fn<NonNullable<Parameters<typeof usePageUse>[1]>>();
  const { result, unmount } = renderHook(() =>
    usePageUse({ current: frame as unknown as HTMLIFrameElement }, onHold),
  );
  for (const [place, use] of steps) {
    if (place === "page") frame.focus();
    else frame.blur();
    result.current(use);
  }
  vi.runAllTimers();
  const holds = onHold.mock.calls.flat();
  unmount();
  // What went with its page holds nothing.
  expect(onHold.mock.lastCall).toEqual([undefined]);
  return holds;
}

test.each([
  ["somebody writes in it", [["page", "writing"]], ["person"]],
  [
    "they have left it",
    [
      ["page", "writing"],
      ["chat", "writing"],
    ],
    ["person", undefined],
  ],
  [
    "they go from field to field",
    [
      ["page", "writing"],
      ["page", "reading"],
      ["page", "writing"],
    ],
    ["person"],
  ],
  [
    "they have left text in it",
    [
      ["page", "typed"],
      ["chat", "typed"],
    ],
    ["text"],
  ],
  [
    "something that they have asked for goes on",
    [
      ["page", "acting"],
      ["chat", "acting"],
    ],
    ["person"],
  ],
  ["it claims to hold text, and nobody has ever been in it", [["chat", "typed"]], []],
] as const)("what keeps a page while %s", (_, steps, holds) => {
  expect(holdsAfter(...steps)).toEqual(holds);
});
