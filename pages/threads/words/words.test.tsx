import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { EntrySchema, StepKind, StepSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useHeldText } from "./held-text.ts";
import { stepLabel } from "./step-label.ts";
import { taskActivityText } from "./task-activity.ts";

type StepInit = Omit<MessageInitShape<typeof StepSchema>, "$typeName">;

test.each<[StepInit, string, string]>([
  [{ kind: StepKind.COMMAND, description: " Fire the kiln " }, "Fire the kiln", "Fire the kiln"],
  [{ kind: StepKind.PACKAGES }, "Checking packages", "Checked packages"],
  [{ kind: StepKind.PACKAGES, subject: "ffmpeg" }, "Checking packages: ffmpeg…", "Checked packages: ffmpeg"],
  [{ kind: StepKind.IMAGE, subject: "cup.png" }, "Checking a render", "Checked a render"],
  [{ kind: StepKind.IMAGE, note: "the rim" }, "Checking the rim", "Checked the rim"],
  [
    { kind: StepKind.WEB_SEARCH, subject: "clay" },
    "Searching the web for “clay”",
    "Searched the web for “clay”",
  ],
  [{ kind: StepKind.GUIDE, subject: "motion" }, "Reading the motion guide", "Read the motion guide"],
  [{ kind: StepKind.UNSPECIFIED, doing: "Glazing", done: "Glazed" }, "Glazing", "Glazed"],
])("a step %o is told while it runs and afterwards", (init, doing, done) => {
  const step = create(StepSchema, init);
  expect([stepLabel(step, false), stepLabel(step, true)]).toEqual([doing, done]);
});

test("a turn tells its phase, else the command that it waits for", () => {
  const toolCalls = [
    { id: "a", step: { kind: StepKind.COMMAND, description: "Render the cup" } },
    { id: "b", step: { kind: StepKind.AWAIT_COMMAND, follows: "a" } },
  ];
  const log = [create(EntrySchema, { body: { case: "message", value: { toolCalls } } })];
  const turn = (phase: string) => ({ state: "running", progress: { phase } }) as never;
  expect(taskActivityText(turn("packing up"), log, [{ callId: "b" }])).toBe("Packing up");
  expect(taskActivityText(turn(" "), log, [{ callId: "b" }])).toBe("Render the cup");
  expect(taskActivityText(turn(""), log, [{ callId: "unknown" }])).toBe("Thinking it through");
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("words stay long enough to be read, and only the last of several changes shows", () => {
  const { result, rerender } = renderHook(useHeldText, { initialProps: "" });
  const pass = (ms: number) => act(() => void vi.advanceTimersByTime(ms));
  rerender("one");
  expect(result.current).toBe("one");
  pass(100);
  rerender("two");
  pass(100);
  rerender("three");
  pass(399);
  expect(result.current).toBe("one");
  pass(1);
  expect(result.current).toBe("three");
  pass(5000);
  rerender("four");
  pass(249);
  expect(result.current).toBe("three");
  pass(1);
  expect(result.current).toBe("four");
});
