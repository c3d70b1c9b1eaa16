/*
 * Turns tool calls into the records from which a task's log draws its steps. `isStep` tells
 * whether a call gets a line, `stepOf` sorts it by kind into a form of `shown`, and `withFailure`
 * puts a failure in place of that form. None of them changes what it is given.
 */
import { StepKind, type ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { callLook } from "~/pages/threads/log/call-looks.ts";
import { stepDoingLabel, stepDoneLabel } from "~/pages/threads/words/step-label.ts";
import { processStepKinds } from "~/pages/threads/words/step-words.ts";

export interface TaskLogStep {
  readonly key: string;
  /** What the step did, and what it is doing. */
  readonly label: string;
  readonly doing: string;
  readonly shown:
    | { readonly as: "line" }
    | {
        readonly as: "command";
        /** The process's id. */
        readonly id: string;
        readonly command: string;
        readonly description: string;
        readonly render: boolean;
      }
    | { readonly as: "packages"; readonly names: string }
    | { readonly as: "library"; readonly save: boolean }
    | { readonly as: "failure"; readonly text: string };
}

export const libraryKinds: ReadonlySet<StepKind> = new Set([StepKind.LIBRARY_SAVE, StepKind.LIBRARY_REMOVE]);

/** The call has a line of its own: there are words for it, and nothing else tells of it. */
export function isStep(call: ToolCall): boolean {
  const { step } = call;
  // A call without a step can pass this check; whether there are words for it then decides.
  if (callLook(call).log !== "step" || step?.follows || step?.kind === StepKind.LOOK) return false;
  return stepDoneLabel(call) !== "";
}

export function stepOf(call: ToolCall): TaskLogStep {
  const { id, step } = call;
  const kind = step?.kind ?? StepKind.UNSPECIFIED;
  const line = { key: id, label: stepDoneLabel(call), doing: stepDoingLabel(call) };
  // The first match wins, so a packages check keeps its own form even if its kind is also among
  // the process kinds.
  if (kind === StepKind.PACKAGES)
    return { ...line, shown: { as: "packages", names: step?.subject.trim() ?? "" } };
  if (processStepKinds.has(kind)) {
    const { input = "", description = "" } = step ?? {};
    const render = kind === StepKind.RENDER;
    // The call's id serves as both key and process id here.
    return { ...line, shown: { as: "command", id, command: input, description: description.trim(), render } };
  }
  if (libraryKinds.has(kind))
    return { ...line, shown: { as: "library", save: kind === StepKind.LIBRARY_SAVE } };
  return { ...line, shown: { as: "line" } };
}

export function withFailure(step: TaskLogStep, text: string | undefined): TaskLogStep {
  // Only undefined means no failure: an empty text still replaces the form, while key and labels
  // stay.
  return text === undefined ? step : { ...step, shown: { as: "failure", text } };
}
