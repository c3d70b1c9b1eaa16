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

/** Tells when a message will be read; nothing when its delivery says enough. */
export function queuedMessageLabel(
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
