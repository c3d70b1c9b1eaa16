import type { Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isRecord, listOf, parseRecord, textOf, textsOf } from "~/pages/base/records.ts";
import { timestampMs } from "../model/timestamps.ts";

interface TaskFailure {
  readonly code: string;
  /** The runtimes that were missing. */
  readonly runtimes: readonly string[];
  /** How many computers the organization may use at once. */
  readonly limit?: number;
  /** The limit is one of computers with a graphics card. */
  readonly gpu?: true;
}

/** How one run of a task ended. */
export interface TaskFinish {
  /** Markdown. */
  readonly summary: string;
  readonly outputs: readonly { readonly path: string; readonly title: string }[];
  /** The task's own verdict, such as "blocked" or "failed". */
  readonly verdict: string;
  /** "completed", "failed", "aborted" or another word of the service's. */
  readonly outcome: string;
  /** Empty when unknown. */
  readonly turnId: string;
  /** Milliseconds since the epoch. */
  readonly at: number;
  readonly failure: TaskFailure | undefined;
  /** Empty when there is none. */
  readonly failureCode: string;
  /** "parent" when the session that started the task stopped it; empty when nobody did. */
  readonly stoppedBy: string;
  /** The result was cut off before it could be read. */
  readonly unread?: boolean;
}

/** Reads the JSON that a task returns when it ends; a text that is none still tells that it ended. */
export function parseTaskResult(text: string, at: number, status?: string, turnId?: string): TaskFinish {
  return readTaskResult(parseRecord(text) ?? {}, at, status, turnId);
}

export function readTaskResult(
  result: Readonly<Record<string, unknown>>,
  at: number,
  status = "",
  turnId = "",
): TaskFinish {
  const ended = status === "done" ? "completed" : status;
  const verdict = textOf(result["status"]);
  const { error } = result;
  return {
    summary: textOf(result["summary"]),
    outputs: listOf(result["outputs"])
      .filter(isRecord)
      .flatMap(({ path, title }) => (typeof path === "string" ? [{ path, title: textOf(title) }] : [])),
    verdict,
    // A task that came to a verdict of its own came to its end, whatever the service calls that.
    outcome: ended === "failed" && verdict && typeof error !== "string" ? "completed" : ended,
    turnId,
    at,
    failure:
      readFailure(result["failure"]) ?? (textOf(error) ? { code: textOf(error), runtimes: [] } : undefined),
    failureCode: textOf(result["failure_code"]),
    stoppedBy: textOf(result["abort_reason"]),
  };
}

/** How a run ended, from all that is known of it. */
export interface RunEnd {
  readonly state: "done" | "blocked" | "failed" | "stopped";
  /** Why it fell short; empty when that isn't known. */
  readonly code: string;
  /** It broke off before the task could say anything. */
  readonly isBroken: boolean;
}

/** Of the turn, what counts is how it ended; of the finish, what the task says of itself. */
export function runEndOf(
  finish: Pick<TaskFinish, "verdict" | "outcome" | "failure" | "failureCode"> | undefined,
  turn?: Pick<Turn, "state" | "outcome" | "failureCode">,
): RunEnd {
  const own = finish?.outcome || (finish && "completed");
  const hasOwnEnd = own === "completed" && turn?.outcome === "failed";
  const isOver = turn?.state === "terminal" && !hasOwnEnd;
  const outcome = (isOver && turn.outcome) || own || "failed";
  const code = (isOver && turn.failureCode) || finish?.failure?.code || finish?.failureCode || "";
  if (outcome === "aborted") return { state: "stopped", code: "", isBroken: false };
  if (outcome !== "completed") return { state: "failed", code, isBroken: true };
  const { verdict = "" } = finish ?? {};
  if (verdict === "" || verdict === "ended") return { state: "done", code: "", isBroken: false };
  return { state: verdict === "blocked" ? "blocked" : "failed", code, isBroken: false };
}

function readFailure(value: unknown): TaskFailure | undefined {
  if (!isRecord(value)) return undefined;
  const { code, runtimes, limit, gpu } = value;
  if (typeof code !== "string") return undefined;
  return {
    code,
    runtimes: textsOf(runtimes),
    ...(typeof limit === "number" && { limit }),
    ...(gpu === true && { gpu }),
  };
}

/** The task's current turn, when it is the one that the run was or is. */
export function turnForFinish(
  turn: Turn | undefined,
  since: number,
  finish: Pick<TaskFinish, "turnId" | "at"> | undefined,
  until = 0,
): Turn | undefined {
  if (!turn) return undefined;
  const createdAt = timestampMs(turn.createdAt);
  if ((since && createdAt < since) || (until && createdAt >= until)) return undefined;
  if (!finish) return turn;
  if (finish.turnId) return turn.id === finish.turnId ? turn : undefined;
  const finishedAt = Number(turn.finishedAt?.seconds ?? 0n) * 1000;
  return turn.state === "terminal" && turn.finishedAt && finishedAt <= finish.at ? turn : undefined;
}
