/*
 * Makes the log lines that the task scenes share: calls shown as steps, a short run of reading
 * steps, and the result of a process. A call and its result are tied together by the id.
 */
import {
  CommandRunState,
  StepKind,
  type StepSchema,
  type ToolCallSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, type Line, result } from "~/pages/threads/log/sample-log.ts";
import type { Init } from "../scene.ts";

/** A call that is shown as a step. */
export function step(
  id: string,
  kind: StepKind,
  more: Omit<Init<typeof StepSchema>, "kind"> = {},
): Init<typeof ToolCallSchema> {
  return call(id, kind, { step: { kind, ...more } });
}

const reading = [
  step("files", StepKind.SEARCH),
  step("web", StepKind.WEB_SEARCH, { subject: "filming ceramics in natural light" }),
  step("guide", StepKind.GUIDE, { subject: "film" }),
  step("notes", StepKind.NOTES),
];

/** Steps that only read; the last ones of them may still run. */
export function readingSteps(count: number, running = 0): readonly Line[] {
  // Keep `count` within the length of `reading`: `running` is taken off `count`, not off the calls
  // found. With (2, 1), "files" gets a result and "web" stays open.
  const calls = reading.slice(0, count);
  return [
    agent("First a look at what there is.", calls),
    ...calls.slice(0, count - running).map(({ id = "" }) => result(id, "{}")),
  ];
}

/** What a process left behind. */
export function processResult(id: string, state: CommandRunState, output: string): Line {
  // Any state but COMPLETED counts as an error with exit code 1, an unknown outcome too.
  const isError = state !== CommandRunState.COMPLETED;
  const exitCode = isError ? 1 : 0;
  const value = { callId: id, text: output, error: isError, process: { id, state, exitCode, output } };
  return { body: { case: "toolResult", value } };
}
