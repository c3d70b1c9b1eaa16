import { type Entry, StepKind, type ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { parseToolError } from "~/pages/threads/data/tool-errors.ts";
import { stepDoingLabel, stepDoneLabel } from "~/pages/threads/words/step-label.ts";
import { processStepKinds } from "~/pages/threads/words/step-words.ts";
import { type StepTone, stepTone } from "./step-tone.ts";

export interface TaskCardRow {
  readonly key: string;
  readonly text: string;
  /** "you" and "said" are words of the person's and the agent's, the others are steps. */
  readonly state: "you" | "said" | "working" | "done" | "failed" | "sending" | "needs";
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

/** What a task did: in short, or every call that it made. */
export function taskCardRows(
  entries: readonly Entry[],
  runningCallId: string | undefined,
  entireLog: boolean,
): readonly TaskCardRow[] {
  const rows: TaskCardRow[] = [];
  const rowOf = new Map<string, number>();
  for (const { seq, body } of entries) {
    if (body.case === "toolResult" && body.value.error) {
      const { callId, text } = body.value;
      const place = rowOf.get(callId);
      const { message, unavailable } = parseToolError(text);
      if (place !== undefined && !unavailable)
        rows[place] = { ...rows[place]!, state: "failed", ...(entireLog && { error: message || text }) };
    }
    if (body.case !== "message") continue;
    const { role, toolCalls } = body.value;
    const text = body.value.text.trim();
    if (text && role === "user") rows.push({ key: `you-${seq}`, text, state: "you" });
    else if (text && entireLog && role !== "parent") rows.push({ key: `said-${seq}`, text, state: "said" });
    for (const call of toolCalls) {
      const isRunning = call.id === runningCallId;
      const words = (isRunning ? stepDoingLabel(call) : stepDoneLabel(call)).trim();
      const state = isRunning ? "working" : "done";
      const last = rows.at(-1);
      if (entireLog) rows.push({ key: call.id, text: words || call.name, state, call: detailsOf(call) });
      else if (isUntold(call) || !words) continue;
      else if (last && last.state !== "you" && last.text === words)
        // What failed and then worked has worked.
        rows[rows.length - 1] = { ...last, state };
      else rows.push({ key: call.id, text: words, state });
      rowOf.set(call.id, rows.length - 1);
    }
  }
  return rows;
}

const untoldShown: ReadonlySet<string | undefined> = new Set(["hidden", "finish", "question"]);

function isUntold({ shown, step }: ToolCall): boolean {
  if (untoldShown.has(shown.case) || step?.follows) return true;
  return step?.kind === StepKind.LOOK || (step?.kind === StepKind.IMAGE && !step.note.trim());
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
    .split(/\s*(?:&&|;|\n)\s*/)
    .map((line) => line.trim())
    .filter(Boolean);
}
