import { type Entry, StepKind, type ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { parseToolError } from "~/pages/threads/data/tool-errors.ts";
import { callLook } from "~/pages/threads/log/call-looks.ts";
import type { CallStanding } from "~/pages/threads/log/call-standing.ts";
import { cleanProcessOutput } from "~/pages/threads/processes/process-output.ts";
import { stepDoingLabel, stepDoneLabel, stepIdleLabel } from "~/pages/threads/words/step-label.ts";
import { processStepKinds } from "~/pages/threads/words/step-words.ts";
import { type StepTone, stepTone } from "./step-tone.ts";

export interface TaskCardRow {
  readonly key: string;
  readonly text: string;
  /** "you" and "said" are words of the person's and the agent's; a step stands as its call does. */
  readonly state: "you" | "said" | "needs" | CallStanding;
  /** When the agent will read what the log doesn't have. */
  readonly waits?: string;
  /** In the entire log: which tool was called, and with what. */
  readonly call?: CallDetails;
  /** Why it failed, in the entire log. */
  readonly error?: string;
}

interface CallDetails {
  readonly tool: string;
  readonly tone: StepTone;
  readonly command?: string;
  readonly detail?: string;
}

type Standings = ReadonlyMap<string, CallStanding>;

/** What a task did, in short: its steps, and what the person told it. */
export function taskSteps(entries: readonly Entry[], standings: Standings): readonly TaskCardRow[] {
  const steps: (TaskCardRow & { readonly done: string })[] = [];
  let last: CallStanding = "done";
  for (const { seq, body } of entries) {
    if (body.case !== "message") continue;
    const text = body.value.text.trim();
    if (text && body.value.role === "user") steps.push({ key: `you-${seq}`, text, state: "you", done: "" });
    for (const call of body.value.toolCalls) {
      const done = stepDoneLabel(call).trim();
      if (!done || isUntold(call)) continue;
      const own = standings.get(call.id) ?? "unfinished";
      // Steps with the same words are one: what failed and then worked has worked.
      const same = steps.at(-1)?.done === done ? steps.pop() : undefined;
      last = same && own === "waiting" ? last : own;
      steps.push({ key: same?.key ?? call.id, text: wordsOf(call, last), state: last, done });
    }
  }
  return steps;
}

function wordsOf(call: ToolCall, standing: CallStanding): string {
  switch (standing) {
    case "done":
      return stepDoneLabel(call).trim();
    case "running":
    case "failed":
      return stepDoingLabel(call).trim();
    case "waiting":
    case "unfinished":
      return stepIdleLabel(call).trim();
    default:
      return standing satisfies never;
  }
}

function isUntold(call: ToolCall): boolean {
  const { step } = call;
  if (callLook(call).log === "nothing" || step?.follows) return true;
  return step?.kind === StepKind.LOOK || (step?.kind === StepKind.IMAGE && !step.note.trim());
}

/** Everything that a task was told, said and called. */
export function entireLog(entries: readonly Entry[], standings: Standings): readonly TaskCardRow[] {
  const failures = new Map(
    entries.flatMap(({ body }) =>
      body.case === "toolResult" && standings.get(body.value.callId) === "failed"
        ? [
            [
              body.value.callId,
              cleanProcessOutput(parseToolError(body.value.text).message || body.value.text),
            ],
          ]
        : [],
    ),
  );
  return entries.flatMap(({ seq, body }): readonly TaskCardRow[] => {
    if (body.case !== "message") return [];
    const { role, toolCalls } = body.value;
    const text = body.value.text.trim();
    const isPersons = role === "user";
    const said: TaskCardRow = isPersons
      ? { key: `you-${seq}`, text, state: "you" }
      : { key: `said-${seq}`, text, state: "said" };
    return [
      ...(text && role !== "parent" ? [said] : []),
      ...toolCalls.map((call): TaskCardRow => {
        const state = standings.get(call.id) ?? "unfinished";
        const error = failures.get(call.id);
        return {
          key: call.id,
          text: wordsOf(call, state) || call.name,
          state,
          call: detailsOf(call),
          ...(error !== undefined && { error }),
        };
      }),
    ];
  });
}

function detailsOf({ name, step, shown }: ToolCall): CallDetails {
  const kind = step?.kind ?? StepKind.UNSPECIFIED;
  const input = step?.input ?? "";
  return {
    tool: name,
    tone: stepTone(kind, shown.case === "work"),
    ...(input && (processStepKinds.has(kind) ? { command: input } : { detail: input })),
  };
}

/** A command in the parts that run one after another. */
export function commandLines(command: string): readonly string[] {
  return command
    .split(/&&|;|\n/)
    .map((line) => line.trim())
    .filter(Boolean);
}
