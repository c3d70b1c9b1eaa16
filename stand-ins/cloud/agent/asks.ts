/*
 * Closes what the agent has asked of a person: a question or approval moves from the open list of
 * the thread's view to the closed one, with the state it ended in, and its notifications are
 * resolved. When a turn ends, withdrawAsks does this for whatever is still open and logs a result
 * for the call behind it. The closing functions don't log a result themselves; that is left to
 * their callers.
 */
import { create, type JsonObject, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampMs, type Value } from "@bufbuild/protobuf/wkt";
import {
  type Approval,
  type ClosedAsk,
  ClosedAskSchema,
  ClosedUiSchema,
  type Question,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import { moveNotifications } from "../inbox.ts";
import type { Thread } from "./thread.ts";

const keptAsks = 100;

/** What the agent learns of a request that wasn't granted, by how it ended. */
export const refusals: Readonly<Record<string, JsonObject>> = {
  denied: { error: "denied", message: "The person denied this." },
  expired: { error: "approval_expired", message: "Nobody approved this in time." },
  withdrawn: { error: "approval_withdrawn", message: "The request was withdrawn." },
};

export function closeQuestion(
  cloud: Cloud,
  thread: Thread,
  question: Question,
  state: string,
  answer = "",
  value?: Value,
): void {
  const { questions, closedQuestions, closedUis } = thread.view;
  const { id, sessionId, callId, text, createdAt, ui, uiRevisionId } = question;
  const closedUi = create(ClosedUiSchema, { id, callId, sessionId, ui, text, uiRevisionId, value });
  // One update takes the question out of the open list and puts it among the closed, so no view
  // lacks it or has it twice. The filter compares objects, so the caller must pass the one from
  // the view; a copy would stay open.
  cloud.threads.update(thread, {
    closedUis: ui ? [...closedUis, closedUi] : closedUis,
    questions: questions.filter((one) => one !== question),
    closedQuestions: keep(closedQuestions, { id, sessionId, text, createdAt, state, answer }),
  });
  moveNotifications(cloud, "resolved", (one) => one.subjectId === id);
}

export function closeApproval(cloud: Cloud, thread: Thread, approval: Approval, state: string): void {
  const { approvals, closedApprovals } = thread.view;
  const { id, sessionId, card, createdAt } = approval;
  cloud.threads.update(thread, {
    approvals: approvals.filter((one) => one !== approval),
    closedApprovals: keep(closedApprovals, { id, sessionId, card, createdAt, state }),
  });
  moveNotifications(cloud, "resolved", (one) => one.subjectId === id);
}

/** Gives consent to a call from elsewhere, such as the sign-in page of a service that it connects. */
export function approveCall(cloud: Cloud, callId: string): void {
  for (const thread of cloud.threads.all())
    for (const approval of thread.view.approvals)
      if (approval.callId === callId) closeApproval(cloud, thread, approval, "approved");
}

/** What a turn still asks when it ends is no longer to be answered. */
export function withdrawAsks(cloud: Cloud, thread: Thread): void {
  // Closing puts a filtered copy in the view, so this loop still walks the list it began with and
  // skips nothing.
  for (const question of thread.view.questions) {
    closeQuestion(cloud, thread, question, "withdrawn");
    logResult(cloud, thread, question.callId, { withdrawn: true });
  }
  for (const approval of thread.view.approvals) {
    closeApproval(cloud, thread, approval, "withdrawn");
    // Logged as an error, unlike a withdrawn question.
    logResult(cloud, thread, approval.callId, refusals.withdrawn!, true);
  }
}

export function hasExpired(cloud: Cloud, { expiresAt }: Approval): boolean {
  // The moment of expiry itself counts as expired. An approval without one stays open until
  // something else closes it.
  return expiresAt !== undefined && timestampMs(expiresAt) <= cloud.now();
}

function keep(
  asks: readonly ClosedAsk[],
  closed: Omit<MessageInitShape<typeof ClosedAskSchema>, "$typeName">,
): ClosedAsk[] {
  // The newest are at the end: with 100 kept, adding one makes 101 and the oldest drops out.
  return [...asks, create(ClosedAskSchema, closed)].slice(-keptAsks);
}

export function logResult(
  cloud: Cloud,
  thread: Thread,
  callId: string,
  result: JsonObject,
  error = false,
): void {
  const value = { callId, text: JSON.stringify(result), error };
  cloud.threads.append(thread, { case: "toolResult", value });
}
