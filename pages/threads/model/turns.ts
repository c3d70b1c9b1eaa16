import type { Session, Turn, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

type TurnState = Pick<Turn, "state"> | undefined;

/** The agent works, or is about to: what it writes may still stream in. */
export function isTurnActive(state: string | undefined): boolean {
  return state === "queued" || state === "running";
}

/** A turn that waits isn't active, but still stands between the person's next message and its answer. */
export function isTurnBusy(turn: TurnState): boolean {
  return isTurnActive(turn?.state) || turn?.state === "waiting";
}

/** What a turn waits on when only the person can move it on. */
const attentionWaits: ReadonlySet<string> = new Set(["answer", "approval", "budget"]);

/** Somebody waits for the person's word, so that a message is an answer and waits for nobody. */
export function isAsked(turn: Turn | undefined, view: View | undefined): boolean {
  const isWaiting = turn?.state === "waiting" && attentionWaits.has(turn.waitingOn);
  return isWaiting || !!view?.questions.length || !!view?.approvals.length;
}

/** What a session's turn waits on; empty while it doesn't wait. */
export function waitingOnOf(session: Pick<Session, "turn"> | undefined): string {
  return session?.turn?.state === "waiting" ? session.turn.waitingOn : "";
}

/** What a turn waits on while the steps of its own go on. */
const workWaits: ReadonlySet<string> = new Set(["command", "subagents"]);

/** The turn waits for something other than its own commands and tasks. */
export function isTurnHeld(turn: Pick<Turn, "state" | "waitingOn"> | undefined): boolean {
  return turn?.state === "waiting" && !workWaits.has(turn.waitingOn);
}
