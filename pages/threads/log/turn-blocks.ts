import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** How the agent was met by a message that came in while it worked: in mid-text, after an answer, or between. */
export type ReadMark = "cut" | "after" | "added";

export interface TurnBlocks {
  /** The block of every entry that belongs to a turn. */
  readonly of: ReadonlyMap<bigint, string>;
  /** The marks of the person's messages that joined a turn. */
  readonly read: ReadonlyMap<bigint, ReadMark>;
}

interface TurnRecord {
  index: number;
  /** One string for all entries of a block: equal copies would have to be compared. */
  block: string;
  /** The agent has written since the block began. */
  worked: boolean;
  answered: "cut" | "after" | false;
}

/** Cuts every turn where the person spoke, as far as the agent had written anything since. */
export function turnBlocks(entries: readonly Entry[]): TurnBlocks {
  const of = new Map<bigint, string>();
  const read = new Map<bigint, ReadMark>();
  const turns = new Map<string, TurnRecord>();
  const questions = new Set<string>();
  for (const { seq, turnId, body } of entries) {
    if (!turnId) continue;
    const known = turns.get(turnId);
    const turn = known ?? { index: 0, block: `${turnId}:0`, worked: false, answered: false };
    const message = body.case === "message" ? body.value : undefined;
    const isPersons = message?.role === "user";
    if (!known) turns.set(turnId, turn);
    else if (isPersons || (body.case === "toolResult" && questions.has(body.value.callId))) {
      if (isPersons) read.set(seq, turn.answered || "added");
      if (turn.worked) turn.block = `${turnId}:${(turn.index += 1)}`;
      turn.worked = false;
      turn.answered = false;
    }
    if (message?.role === "agent") {
      turn.worked = true;
      turn.answered = message.cut ? "cut" : message.text && !message.toolCalls.length ? "after" : false;
      for (const call of message.toolCalls) if (call.shown.case === "question") questions.add(call.id);
    }
    of.set(seq, turn.block);
  }
  return { of, read };
}
