/*
 * Checks the wording of stops and step failures, and the timing of long waits for a computer. The
 * wait test feeds each result of checkWaits into the next call, second by second, as the hook does
 * with its ref.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { SessionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { describeBlockedAdvice } from "./blocked-advice.ts";
import { checkWaits, type Waits } from "./long-computer-waits.ts";
import { blockerSentence, isRetryableRunCode } from "./run-stop.ts";
import { describeStepFailure } from "./step-failure.ts";

// The rows cover both values of here and ask, the task wording, and the fallback for an unknown
// code, which uses the agent's name.
test.each([
  [
    "insufficient_funds",
    {},
    "Your organization is out of credits. Buy credits or change plan, then send a message to keep going.",
  ],
  [
    "insufficient_funds",
    { ask: true, here: false },
    "Your organization is out of credits. Ask an admin for credits, then open it to keep going.",
  ],
  [
    "plan_required",
    { task: true },
    "Your plan doesn’t include the model this task uses. Change your plan, then send a message to try again.",
  ],
  ["new_code", { name: "Milo" }, "Milo couldn’t finish. Send a message to try again."],
])("a stop by %s with %j is told in words", (code, place, said) => {
  expect(blockerSentence(code, place)).toBe(said);
});

test("a denied step is told only where it blocked the task, and isn’t simply tried again", () => {
  expect(describeBlockedAdvice("denied", "failed")).toBeUndefined();
  expect(describeBlockedAdvice("denied", "blocked")?.next).toBe("Send the task a message to go another way.");
  expect([isRetryableRunCode("denied"), isRetryableRunCode("model_failed")]).toEqual([false, true]);
});

test("a step without a computer tells which kind is missing", () => {
  // The gpu flag picks the GPU wording; without it the same code speaks of cloud computers.
  const failure = JSON.stringify({ message: "No slot", error: "cloud_computer_limit", gpu: true });
  expect(describeStepFailure(failure)).toMatchObject({ why: "every GPU computer is in use", ran: false });
});

// A 3 s pause is under the 5 s limit, so the wait still counts from 0 and reaches 60 s at second
// 60. With 6 s, the wait is forgotten at second 55 and starts anew at 56: 4 s long at second 60,
// 69 s at second 125.
test.each([
  { pause: 3, next: 60, told: true },
  { pause: 6, next: 60, told: false },
  { pause: 6, next: 125, told: true },
])(
  "after 50 s, a pause of $pause s and more waiting, the wait at $next s is long: $told",
  ({ pause, next, told }) => {
    let waits: Waits = new Map();
    let isLong = false;
    for (let second = 0; second <= next; second++) {
      const waitingOn = second >= 50 && second < 50 + pause ? "" : "computer";
      const session = create(SessionSchema, {
        id: "task",
        turn: { id: "turn", state: waitingOn ? "waiting" : "running", waitingOn },
      });
      const checked = checkWaits(waits, [session], second * 1000);
      // Carried over, since checkWaits keeps no state of its own.
      waits = checked.waits;
      isLong = checked.waiting.has("task");
    }
    expect(isLong).toBe(told);
  },
);
