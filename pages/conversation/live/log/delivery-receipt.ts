/*
 * Picks the one message that shows a receipt: a delivered one that isn't in the log yet goes
 * before anything logged, and a running answer hides the rest.
 */
import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { UnloggedMessage } from "../sending/unlogged-messages.ts";
import { isAgentText, messageOf } from "./entry-texts.ts";

export type Receipt = "sending" | "delivered" | "read";

/** The one message that tells how far it got; those on their way tell so themselves. */
export function lastReceipt(
  unlogged: readonly UnloggedMessage[],
  entries: readonly Entry[],
  isStreaming: boolean,
): { readonly messageId: string; readonly receipt: Receipt } | undefined {
  const held = unlogged.findLast(
    ({ queued, parent, status }) => !queued && !parent && status === "delivered",
  );
  if (held) return { messageId: held.requestId, receipt: "delivered" };
  if (isStreaming) return undefined;
  // Whichever came last decides: once the agent has written after the person's message, there is
  // no receipt.
  const last = entries.findLast((entry) => isAgentText(entry) || messageOf(entry)?.role === "user");
  const message = last && messageOf(last);
  return message?.role === "user" ? { messageId: message.messageId, receipt: "read" } : undefined;
}
