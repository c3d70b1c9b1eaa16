/*
 * Picks the single message that shows a receipt. Messages not yet in the log come first; failing
 * those, the log's last message counts as read if the person wrote it and no agent text follows.
 */
import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { UnloggedMessage } from "../sending/unlogged-messages.ts";
import { isAgentText, messageOf } from "./entry-texts.ts";

export type Receipt = "sending" | "delivered" | "read";

/** The one message that tells how far it got: the newest that doesn't wait in the queue. */
export function lastReceipt(
  unlogged: readonly Pick<UnloggedMessage, "requestId" | "queued" | "parent" | "status">[],
  entries: readonly Entry[],
  isStreaming: boolean,
): { readonly messageId: string; readonly receipt: Receipt } | undefined {
  // Being queued rules a message out only once its status is no longer "sending".
  const newest = unlogged.findLast(
    ({ queued, parent, status }) => !parent && (status === "sending" || !queued),
  );
  if (newest) return { messageId: newest.requestId, receipt: newest.status };
  if (isStreaming) return undefined;
  const last = entries.findLast((entry) => isAgentText(entry) || messageOf(entry)?.role === "user");
  const message = last && messageOf(last);
  return message?.role === "user" ? { messageId: message.messageId, receipt: "read" } : undefined;
}
