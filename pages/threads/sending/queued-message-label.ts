import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isTurnBusy } from "../model/turns.ts";
import type { Thread } from "../thread.ts";
import type { AskedChange, UnloggedMessage } from "./unlogged-messages.ts";

export interface PendingLabel {
  readonly head: string;
  readonly detail?: string;
  /** The first of the queue, which the agent is about to read. */
  readonly isNext?: true;
}

interface Facts {
  /** The agent's; nothing in the log of a task. */
  readonly name: string | undefined;
  /** First of the queue. */
  readonly first: boolean;
  readonly asked: AskedChange | undefined;
  readonly busy: boolean;
  readonly stopping: boolean;
  /** The busy turn has written something. */
  readonly begun: boolean;
  /** A message that isn't queued is on its way into the turn. */
  readonly joining: boolean;
  /** The agent's calls are running. */
  readonly working: boolean;
}

interface Waiting {
  readonly turn: Session["turn"];
  readonly thread: Pick<Thread, "entries" | "running">;
  /** The person's messages that the thread's log doesn't have. */
  readonly unlogged: readonly UnloggedMessage[];
  readonly name: string | undefined;
  readonly asked?: AskedChange | undefined;
  readonly stopping: boolean;
}

/** Tells when the agent will read a message that waits in a thread; nothing while it is on its way there. */
export function waitingLabel(
  message: UnloggedMessage,
  { turn, thread, unlogged, name, asked, stopping }: Waiting,
): PendingLabel | undefined {
  if (message.status === "sending") return undefined;
  return queuedMessageLabel(message, {
    name,
    first: message === unlogged.find(({ queued }) => queued),
    asked,
    busy: isTurnBusy(turn),
    stopping,
    begun: thread.entries.at(-1)?.turnId === turn?.id,
    joining: unlogged.some(({ queued }) => !queued),
    working: thread.running.length > 0,
  });
}

/** Tells when a message will be read; nothing when its delivery says enough. */
function queuedMessageLabel(
  { queued, parent }: Pick<UnloggedMessage, "queued" | "parent">,
  { name, first, asked, busy, stopping, begun, joining, working }: Facts,
): PendingLabel | undefined {
  const reader = name ?? "This task";
  const worker = name ?? "this task";
  if (asked?.pending) return { head: changeText(asked) };
  if (!queued) {
    if (parent || !busy || !begun) return undefined;
    return { head: working ? `${reader} reads this after the current step` : `${reader} reads this next` };
  }
  if (!busy) return { head: "Queued", detail: "Send now to run it" };
  if (first && !begun && !joining) return { head: `${reader} reads this next`, isNext: true };
  if (stopping) return { head: "Queued", detail: `runs once ${worker} stops` };
  return { head: "Queued", detail: first ? `runs when ${worker} is done` : "runs after the one above" };
}

function changeText({ change }: AskedChange): string {
  if ("gone" in change) return "Removing…";
  return "steered" in change ? "Sending now…" : "Saving…";
}
