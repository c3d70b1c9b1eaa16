import {
  type Entry,
  StepKind,
  type ToolCall,
  type Work,
  WorkState,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { timestampMs } from "../model/timestamps.ts";

/** Where something stands in a log: in which entry, and at which place in it. */
export type LogPlace = readonly [seq: bigint, index: number];

interface LoggedCall {
  readonly call: ToolCall;
  readonly place: LogPlace;
  readonly turnId: string;
  readonly at: number;
}

interface LoggedWork {
  readonly work: Work;
  readonly place: LogPlace;
  readonly turnId: string;
  /** The entry at which the run failed. */
  readonly failedAt?: bigint;
}

/** What a log tells of the things that were made in it. */
export interface WorkLog {
  readonly calls: ReadonlyMap<string, LoggedCall>;
  /** The texts of the calls that went well, in the order in which they came. */
  readonly results: ReadonlyMap<string, string>;
  /** Priced runs, by the call that each belongs to. */
  readonly works: ReadonlyMap<string, LoggedWork>;
  readonly turns: ReadonlyMap<string, { readonly startedAt: number; readonly endedAt: number }>;
  /** The turns that wrote a motion page: their drafts only check how it moves. */
  readonly motionTurns: ReadonlySet<string>;
}

const motionPagePattern = /(?:^|\/)motion\/[^/]+\/[^/]+\.html$/i;

export function readWorkLog(entries: readonly Entry[]): WorkLog {
  const calls = new Map<string, LoggedCall>();
  const results = new Map<string, string>();
  const works = new Map<string, LoggedWork>();
  const turns = new Map<string, { readonly startedAt: number; readonly endedAt: number }>();
  const motionTurns = new Set<string>();
  for (const { seq, turnId, createdAt, body } of entries) {
    const at = timestampMs(createdAt);
    const turn = turns.get(turnId) ?? { startedAt: at, endedAt: 0 };
    turns.set(turnId, body.case === "turnOutcome" ? { ...turn, endedAt: at } : turn);
    if (body.case === "message")
      for (const [index, call] of body.value.toolCalls.entries()) {
        const { id, step, shown } = call;
        const place = [seq, index] as const;
        calls.set(id, { call, place, turnId, at });
        if (shown.case === "work" && !works.has(id)) works.set(id, { work: shown.value, place, turnId });
        if (step && step.kind !== StepKind.IMAGE && motionPagePattern.test(step.path))
          motionTurns.add(turnId);
      }
    if (body.case === "work") {
      const known = works.get(body.value.id);
      const failed = body.value.state === WorkState.FAILED && { failedAt: seq };
      if (known) works.set(body.value.id, { ...known, work: body.value, ...failed });
    }
    if (body.case === "toolResult") {
      const { callId, text, error } = body.value;
      const work = works.get(callId);
      if (!error) results.set(callId, text);
      else if (work) works.set(callId, { ...work, failedAt: seq });
    }
  }
  return { calls, results, works, turns, motionTurns };
}
