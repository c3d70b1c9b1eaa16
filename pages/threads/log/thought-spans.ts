import { type Entry, StepKind, type ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { timestampSeconds } from "../model/timestamps.ts";
import { messageOf } from "./entry-texts.ts";

/** The steps of one block of a turn, which fold behind the time they took. */
export interface ThoughtSpan {
  /** The entry that holds the first step, and that step's call. */
  readonly first: bigint;
  readonly call: string;
  /** In seconds since the epoch. */
  readonly from: number;
  readonly to: number;
}

/** These stand as cards and lines of their own. */
const taskKinds: ReadonlySet<StepKind> = new Set([
  StepKind.START_TASK,
  StepKind.LOOK,
  StepKind.AWAIT_TASKS,
  StepKind.MESSAGE_TASK,
  StepKind.STOP_TASK,
]);

export function isStepCall({ step }: ToolCall): boolean {
  return step !== undefined && !taskKinds.has(step.kind);
}

/** By block, for those with a step to see. `isDrawn` tells the calls that the screen draws in its own way. */
export function thoughtSpans(
  entries: readonly Entry[],
  blockOf: ReadonlyMap<bigint, string>,
  quiet: ReadonlySet<string>,
  isDrawn: (callId: string) => boolean,
): ReadonlyMap<string, ThoughtSpan> {
  const starts = new Map<string, number>();
  const spans = new Map<string, ThoughtSpan>();
  for (const entry of entries) {
    const block = blockOf.get(entry.seq);
    if (!block) continue;
    const at = timestampSeconds(entry.createdAt);
    const from = starts.get(block) ?? at;
    starts.set(block, from);
    const message = messageOf(entry);
    if (!message) continue;
    let span = spans.get(block);
    if (span) span = { ...span, to: at };
    for (const call of message.toolCalls) {
      if (!isStepCall(call) || quiet.has(call.id) || isDrawn(call.id)) continue;
      span ??= { first: entry.seq, call: call.id, from, to: at };
    }
    if (span) spans.set(block, span);
  }
  return spans;
}

/** How long a block took, such as "Thought for 1m 1s". */
export function thoughtText({ from, to }: Pick<ThoughtSpan, "from" | "to">): string {
  const seconds = Math.max(1, to - from);
  const minutes = Math.floor(seconds / 60);
  return `Thought for ${minutes ? `${minutes}m ` : ""}${seconds % 60}s`;
}
