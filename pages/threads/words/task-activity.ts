import type { Entry, ToolCall, Turn, TurnProgress } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { stepLabelOrThinking } from "./step-label.ts";

type RunningCalls = readonly { readonly callId: string }[];

/** What a turn is doing now. */
export function taskActivityText(
  turn: Pick<Turn, "state" | "progress"> | undefined,
  entries: readonly Entry[],
  running: RunningCalls,
): string {
  const phase = progressPhaseText(turn?.progress);
  if (phase) return phase;
  const call = runningStepCall(entries, running);
  if (call) return stepLabelOrThinking(call);
  return turn?.state === "queued" ? "Getting started" : "Thinking it through";
}

/** The service's own words for a phase, as the beginning of a line. */
export function progressPhaseText(progress: TurnProgress | undefined): string {
  const phase = progress?.phase.trim() ?? "";
  return phase.charAt(0).toUpperCase() + phase.slice(1);
}

/** The call to tell about: waiting for a command, or reading what it wrote, is told by the command itself. */
export function runningStepCall(entries: readonly Entry[], running: RunningCalls): ToolCall | undefined {
  const last = running.at(-1);
  const call = last && findToolCall(entries, last.callId);
  const earlier = call?.step?.follows ? findToolCall(entries, call.step.follows) : undefined;
  return earlier && (earlier.shown.case === "work" || earlier.step?.description) ? earlier : call;
}

function findToolCall(entries: readonly Entry[], callId: string): ToolCall | undefined {
  for (let index = entries.length - 1; index >= 0; index--) {
    const body = entries[index]?.body;
    const call = body?.case === "message" && body.value.toolCalls.find(({ id }) => id === callId);
    if (call) return call;
  }
  return undefined;
}
