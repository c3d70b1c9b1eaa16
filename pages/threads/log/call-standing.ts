import type { Entry, ToolResult, Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { parseToolError } from "../data/tool-errors.ts";
import { isTurnBusy, isTurnHeld } from "../model/turns.ts";
import { hasEnded, processFailureWords, processResultOf } from "../processes/process-result.ts";
import { messageOf } from "./entry-texts.ts";

/** How far a call of the agent's has come. "Unfinished" is what its turn left behind. */
export type CallStanding = "waiting" | "running" | "done" | "failed" | "unfinished";

/** What is known of a call's end: its process may go on after the answer, and an answer may have been lost. */
type CallAnswer = "done" | "failed" | "going" | "lost";

/** How every call of a log stands. `turn` is the session's newest, and `running` names the calls known to run. */
export function callStandings(
  entries: readonly Entry[],
  turn: Pick<Turn, "id" | "state" | "waitingOn"> | undefined,
  running: readonly { readonly callId: string }[],
): ReadonlyMap<string, CallStanding> {
  const liveTurn = isTurnBusy(turn) ? turn?.id : undefined;
  const turnOf = new Map<string, string>();
  const answers = new Map<string, CallAnswer>();
  for (const entry of entries) {
    for (const { id } of messageOf(entry)?.toolCalls ?? []) turnOf.set(id, entry.turnId);
    if (entry.body.case === "toolResult") readAnswer(answers, entry.body.value);
  }
  const started = new Set(running.map(({ callId }) => callId));
  // Calls that are made together begin one after the other, and the first one may not have told yet that it has begun.
  let isNext = started.size === 0;
  const standings = new Map<string, CallStanding>();
  for (const [id, turnId] of turnOf) {
    const answer = answers.get(id);
    const isLive = turnId === liveTurn;
    const isHeld = isTurnHeld(turn) || !(isNext || started.has(id));
    if (isLive && !answer) isNext = false;
    standings.set(id, callStanding({ answer, isLive, isHeld }));
  }
  return standings;
}

interface CallNow {
  /** Nothing before the first answer. */
  readonly answer: CallAnswer | undefined;
  /** The call's turn goes on. */
  readonly isLive: boolean;
  /** Something else comes first. */
  readonly isHeld: boolean;
}

function callStanding({ answer, isLive, isHeld }: CallNow): CallStanding {
  switch (answer) {
    case "done":
    case "failed":
      return answer;
    case "lost":
      return "unfinished";
    case "going":
      return isLive ? "running" : "unfinished";
    case undefined:
      if (!isLive) return "unfinished";
      return isHeld ? "waiting" : "running";
    default:
      return answer satisfies never;
  }
}

function readAnswer(answers: Map<string, CallAnswer>, result: ToolResult): void {
  const { callId, text, error } = result;
  answers.set(callId, error ? (parseToolError(text).unavailable ? "lost" : "failed") : "done");
  // The process is that of this call, or of an earlier one that this call looked after.
  const [id, process] = processResultOf(result) ?? [];
  if (id === undefined || !process) return;
  if (hasEnded(process))
    answers.set(id, processFailureWords(process, { why: "", ran: true }) ? "failed" : "done");
  else if (id === callId) answers.set(id, "going");
}
