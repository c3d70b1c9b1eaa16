import { type Step, StepKind, type ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import { stepWords } from "./step-words.ts";

/** Tells a step in a few words; empty without one. */
export function stepLabel(step: Step | undefined, done: boolean): string {
  if (!step) return "";
  const { kind } = step;
  const words = (doing: string, after: string): string => (done ? after : doing);
  const description = step.description.trim();
  const subject = shownName(step.subject).trim();
  const note = step.note.trim();
  if (description && describedKinds.has(kind)) return description;
  if (kind === StepKind.IMAGE && note) return words(`Checking ${note}`, `Checked ${note}`);
  return (
    (subject && subjectLabel(kind, subject, words)) || words(...(stepWords[kind] ?? [step.doing, step.done]))
  );
}

const describedKinds: ReadonlySet<StepKind> = new Set([
  StepKind.COMMAND,
  StepKind.BLENDER,
  StepKind.VIDEO,
  StepKind.SCRIPT,
  StepKind.RENDER,
  StepKind.REPORT,
]);

function subjectLabel(
  kind: StepKind,
  subject: string,
  words: (doing: string, after: string) => string,
): string {
  switch (kind) {
    case StepKind.PACKAGES:
      return words(`Checking packages: ${subject}…`, `Checked packages: ${subject}`);
    case StepKind.CODING_AGENT:
      return `${words("Working", "Worked")} in ${subject}`;
    case StepKind.SHOW:
      return `${words("Showing", "Showed")} ${subject}`;
    case StepKind.START_TASK:
      return `${words("Starting", "Started")} ${subject}`;
    case StepKind.GUIDE:
      return `${words("Reading", "Read")} the ${subject} guide`;
    case StepKind.WEB_SEARCH:
      return `${words("Searching", "Searched")} the web for “${subject}”`;
    case StepKind.WEB_PAGE:
      return `${words("Reading", "Read")} ${subject}`;
    default:
      return "";
  }
}

export function stepDoingLabel(call: ToolCall): string {
  return workTitle(call) ?? stepLabel(call.step, false);
}

/** A step that doesn't run and has no result: it waits, or its turn has ended before it. */
export function stepIdleLabel(call: ToolCall): string {
  const isBareCommand = call.step?.kind === StepKind.COMMAND && !call.step.description.trim();
  return workTitle(call) ?? (isBareCommand ? idleCommandWords : stepDoingLabel(call));
}

export function stepDoneLabel(call: ToolCall): string {
  return workTitle(call) ?? stepLabel(call.step, true);
}

export const idleCommandWords = "Run a command";

export function stepLabelOrThinking(call: ToolCall): string {
  return stepDoingLabel(call) || "Thinking it through";
}

function workTitle({ shown }: ToolCall): string | undefined {
  return shown.case === "work" ? shown.value.title : undefined;
}
