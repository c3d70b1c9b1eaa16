/*
 * Pins the words and states that people see for a task, first while its turn goes on or has ended,
 * then for a parsed result. Results go through the real parser, so these cases also hold the
 * parser and the wording together.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { SessionSchema, type TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { parseTaskResult, runEndOf } from "~/pages/threads/log/task-result.ts";
import { taskCornerWords, taskEndWords, taskStateWords } from "./task-words.ts";

/**
 * The init shape lets a case name only the fields that matter to it.
 */
type Turn = Omit<MessageInitShape<typeof TurnSchema>, "$typeName">;

// The columns are the turn, whether the person is needed, the state and the words. Stopping
// outranks the need for an answer, and drive_off turns a failed turn into a blocked one.
test.each<[Turn | undefined, boolean, string, string]>([
  [undefined, false, "queued", "Getting started"],
  [{ state: "queued" }, false, "queued", "Getting started"],
  [{ state: "running" }, false, "working", ""],
  [{ state: "running", aborting: true }, true, "working", "Stopping the task"],
  [{ state: "waiting", waitingOn: "approval" }, true, "needs", "Waiting for your answer"],
  [{ state: "waiting", waitingOn: "computer" }, false, "queued", "Waiting for a computer"],
  [{ state: "waiting", waitingOn: "retry" }, false, "working", "Trying again in a moment"],
  [{ state: "terminal", outcome: "aborted" }, false, "stopped", "Stopped before finishing"],
  [{ state: "terminal", outcome: "failed" }, false, "failed", "Couldn’t finish the task"],
  [
    { state: "terminal", outcome: "failed", failureCode: "drive_off" },
    false,
    "blocked",
    "Your Mac’s drive isn’t on",
  ],
])(
  "a task with the turn %j, in need of the person: %s, is %s: “%s”",
  (turn, needsAttention, state, words) => {
    // Without a turn nothing is spread, so the field stays unset as in a session that has none
    // yet.
    const task = create(SessionSchema, { needsAttention, ...(turn && { turn }) });
    expect(taskStateWords(task)).toEqual({ state, words });
  },
);

// The columns are the result as written, the service's status for the run, the state and the
// corner. A result that says failed still reads as stopped when the service says aborted.
test.each([
  [{ summary: "Done" }, "done", "done", "Done"],
  [{ status: "ended" }, "done", "done", "Done"],
  [{ status: "blocked" }, "done", "blocked", "Blocked"],
  [{ status: "blocked", failure: { code: "no_gpu" } }, "done", "blocked", "No computer free"],
  [{ status: "failed", error: "boom" }, "done", "failed", "Couldn’t finish"],
  [{ status: "ended", failure: { code: "denied" } }, "done", "done", "Done"],
  // The task's own verdict counts where the run failed without an error, and never undoes a stop.
  [{ status: "blocked", failure: { code: "denied" } }, "failed", "blocked", "Blocked"],
  [{ status: "failed", error: "boom" }, "failed", "failed", "Couldn’t finish"],
  [{ status: "failed" }, "aborted", "stopped", "Stopped"],
  [{}, "failed", "failed", "Couldn’t finish"],
])("a result %j is “%s” for the service, and %s, “%s”, for people", (result, status, state, corner) => {
  const end = runEndOf(parseTaskResult(JSON.stringify(result), 0, status));
  // State and corner come from two functions, each with its own table of codes.
  expect(taskEndWords(end).state).toBe(state);
  expect(taskCornerWords(end)).toBe(corner);
});
