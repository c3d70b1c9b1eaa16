import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import {
  ApprovalCardKind,
  type ApprovalCardSchema,
  ApprovalSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import { closeApproval, hasExpired, logResult, refusals } from "./asks.ts";
import { tellPeople } from "./news.ts";
import { authorOf } from "./place.ts";
import { nanousdPerCredit } from "./spending.ts";
import type { Thread } from "./thread.ts";
import { type Call, hasNew, type Work } from "./work.ts";

export interface Requested {
  readonly call: Call;
  readonly card: Omit<MessageInitShape<typeof ApprovalCardSchema>, "$typeName">;
  readonly allowForTask?: boolean;
  readonly expiresInMs?: number;
}

/** What a task may cost before people who leave routine work to the agent are asked. */
const routineCredits = 10_000;

/** Asks for consent to a call and runs it when it is given. */
export async function request(work: Work, text: string, requested: Requested): Promise<string> {
  const { callId, state } = await askConsent(work, text, requested);
  if (state === "approved") await work.run(callId, requested.call);
  return state;
}

/**
 * Asks for consent to a call. Gives how the request ended: "approved", "denied", "expired", or
 * "withdrawn" when the person writes a message instead.
 */
export async function askConsent(
  work: Work,
  text: string,
  { call, card, allowForTask = false, expiresInMs }: Requested,
): Promise<{ readonly callId: string; readonly state: string }> {
  const { cloud, thread } = work;
  const [callId = ""] = await work.call(text, [call]);
  const kind = String(card.kind);
  const state = await work.once(async (newId) => {
    if (thread.allowed.includes(kind) || isAllowedBefore(cloud, thread, card)) return "approved";
    const id = newId("approval");
    const isKnown = [...thread.view.approvals, ...thread.view.closedApprovals].some((one) => one.id === id);
    if (!isKnown) {
      const approval = create(ApprovalSchema, {
        id,
        callId: callId,
        sessionId: thread.id,
        createdAt: timestampFromMs(cloud.now()),
        expiresAt: expiresInMs ? timestampFromMs(cloud.now() + expiresInMs) : undefined,
        action: { tool: call.name, ...call.arguments },
        card,
        allowForTask,
      });
      cloud.threads.update(thread, { approvals: [...thread.view.approvals, approval] });
      tellPeople(cloud, thread, {
        kind: card.kind === ApprovalCardKind.BUDGET ? "budget_ask" : "approval",
        body: card.detail || card.title || "A step needs your consent.",
        subjectId: id,
        // A banner has no room for a price, a new Space or a sign-in.
        decideInChat: chatKinds.includes(card.kind ?? ApprovalCardKind.UNSPECIFIED) || Boolean(card.way),
      });
    }
    const closed = await work.waitFor(card.kind === ApprovalCardKind.BUDGET ? "budget" : "approval", () => {
      const pending = thread.view.approvals.find((one) => one.id === id);
      if (pending && hasExpired(cloud, pending)) closeApproval(cloud, thread, pending, "expired");
      else if (pending && hasNew(thread)) closeApproval(cloud, thread, pending, "withdrawn");
      return thread.view.closedApprovals.find((one) => one.id === id);
    });
    const refusal = refusals[closed.state];
    if (refusal) logResult(cloud, thread, callId, refusal, true);
    return closed.state;
  });
  return { callId, state };
}

/** Whether the person's own setting allows a request before it is made. */
export function isAllowedBefore(
  cloud: Cloud,
  thread: Thread,
  { kind, way, work }: Requested["card"],
): boolean {
  const { organizationId } = cloud.state.workspaces.find((one) => one.id === thread.workspaceId)!;
  const personId = askerOf(cloud, thread);
  const mode = cloud.state.organizations
    .find((one) => one.id === organizationId)
    ?.members.find((one) => one.personId === personId)?.approvalMode;
  // To sign in somewhere, or to lend a Mac, takes more than consent.
  if (mode === "allow_all") return kind !== ApprovalCardKind.CONNECT && !way;
  const cost = Number(work?.price?.nanousd ?? 0) / nanousdPerCredit;
  return mode === "auto" && kind === ApprovalCardKind.WORK && cost <= routineCredits;
}

/** Whose setting holds: that of whoever asked for the work, also when a task does it. */
function askerOf(cloud: Cloud, thread: Thread): string {
  if (thread.speakerId) return thread.speakerId;
  const chat = cloud.threads.find(thread.view.session.parentSessionId);
  return chat ? askerOf(cloud, chat) : authorOf(cloud, thread);
}

const chatKinds = [
  ApprovalCardKind.WORK,
  ApprovalCardKind.BUDGET,
  ApprovalCardKind.SPACE,
  ApprovalCardKind.CONNECT,
];
