import { type Entry, InputKind, type Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { computerBusyBlocker } from "~/pages/agent-work/blockers/computer-busy-blocker.ts";
import type { CallFacts } from "~/pages/threads/log/call-facts.ts";
import { callLook } from "~/pages/threads/log/call-looks.ts";
import { isFreshLookWait } from "~/pages/threads/log/fresh-look.ts";
import { isStepCall } from "~/pages/threads/log/thought-spans.ts";
import { turnComputerName } from "~/pages/threads/model/turn-computer-name.ts";
import { isTurnActive, isTurnHeld } from "~/pages/threads/model/turns.ts";
import type { InputBeingWritten, StreamingMessage } from "~/pages/threads/thread.ts";
import { taskActivityText } from "~/pages/threads/words/task-activity.ts";
import { waitingTexts } from "./waiting-texts.ts";

interface Activity {
  readonly session: Pick<Session, "turn">;
  readonly entries: readonly Entry[];
  readonly running: readonly { readonly callId: string }[];
  readonly streaming: readonly StreamingMessage[];
  readonly inputs: readonly InputBeingWritten[];
  readonly facts: CallFacts;
  /** A message of the person's is on its way. */
  readonly sending: boolean;
  readonly stopping: boolean;
  /** The session has waited for a computer for long. */
  readonly waits: boolean;
  /** The steps of a task's log stand open, each with its own state. */
  readonly taskLog: boolean;
}

/** What the end of a chat says; empty when there is nothing to tell, or when the rows tell it already. */
export function threadStatus(activity: Activity): string {
  const text = activityText(activity);
  if (!text) return "";
  if (activity.stopping) return "Stopping";
  return isToldByRows(activity) ? "" : text;
}

function activityText({ session, entries, running, sending, waits }: Activity): string {
  const { turn } = session;
  if (waits) {
    const { what, next } = computerBusyBlocker(turnComputerName(session));
    return `${what} ${next}`;
  }
  if (isTurnActive(turn?.state)) return taskActivityText(turn, entries, running);
  if (turn?.state === "waiting") {
    const { waitingOn } = turn;
    if (waitingOn === "subagents" && isFreshLookWait(entries)) return "Having a fresh look.";
    return waitingTexts[waitingOn] ?? "";
  }
  return sending ? "Thinking it through" : "";
}

function isToldByRows({ session: { turn }, running, streaming, inputs, facts, taskLog }: Activity): boolean {
  // No step goes on.
  if (isTurnHeld(turn)) return false;
  if (taskLog && turn?.state === "waiting") return true;
  const calls = running.map(({ callId }) => facts.logged.get(callId));
  if (calls.some((call) => (taskLog ? callLook(call).log !== "nothing" : call && isStepCall(call))))
    return true;
  const isAsking =
    inputs.some(({ kind }) => kind === InputKind.QUESTION) ||
    (facts.live && facts.lastAsk !== "" && facts.standings.get(facts.lastAsk) !== "done");
  const isWriting = streaming.length > 0 || isAsking;
  return isWriting && calls.every((call) => call?.shown.case === "question");
}
