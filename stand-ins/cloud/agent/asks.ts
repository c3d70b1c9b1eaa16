import { create, type JsonObject, type JsonValue, type MessageInitShape, toJson } from "@bufbuild/protobuf";
import { timestampFromMs, timestampMs, type Value, ValueSchema } from "@bufbuild/protobuf/wkt";
import {
  type Approval,
  ApprovalCardKind,
  type ApprovalCardSchema,
  ApprovalSchema,
  type ClosedAsk,
  ClosedAskSchema,
  ClosedUiSchema,
  type Question,
  QuestionSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import { moveNotifications } from "../inbox.ts";
import { tellPeople } from "./news.ts";
import { authorOf } from "./place.ts";
import { nanousdPerCredit } from "./spending.ts";
import type { Thread } from "./threads.ts";
import { savePage, type UiPage } from "./ui-pages.ts";
import { type Call, hasNew, type Work } from "./work.ts";

export type Option = {
  readonly label: string;
  readonly detail?: string;
  readonly sketch?: string;
  readonly image?: string;
  readonly audio?: string;
  /** In dollars; makes the option start a paid generation. */
  readonly price?: number;
};

type Asked = {
  readonly question: string;
  readonly context?: string;
  readonly options?: readonly Option[];
  readonly multiple?: boolean;
  /** A page to answer in. */
  readonly page?: UiPage;
};

/** What the person answered: in words, and in a page also as data. */
type Answer = { readonly text: string; readonly value?: JsonValue };

export type Requested = {
  readonly call: Call;
  readonly card: Omit<MessageInitShape<typeof ApprovalCardSchema>, "$typeName">;
  readonly allowForTask?: boolean;
  readonly expiresInMs?: number;
};

const keptAsks = 100;
/** What a task may cost before people who leave routine work to the agent are asked. */
const routineCredits = 10_000;

/**
 * Asks the person and gives the answer: empty when they skip the question, nothing when they write a
 * message instead.
 */
export async function ask(work: Work, text: string, asked: Asked): Promise<string | null> {
  return (await askForValue(work, text, asked))?.text ?? null;
}

/** Does the same for a question with a page, whose answer is data too. */
export async function askForValue(work: Work, text: string, asked: Asked): Promise<Answer | null> {
  const { cloud, thread } = work;
  const options = asked.options ?? [];
  const [callId = ""] = await work.call(text, [
    {
      name: "ask_question",
      shown: { case: "question", value: true },
      arguments: {
        question: asked.question,
        ...(options.length > 0 && { options: options.map(optionArgument) }),
        ...(asked.multiple && { multiple: true }),
        ...(asked.page && { ui: asked.page.path }),
      },
    },
  ]);
  return work.once(async (newId) => {
    const id = newId("question");
    const isKnown = [...thread.view.questions, ...thread.view.closedQuestions].some((one) => one.id === id);
    if (!isKnown) {
      const question = create(QuestionSchema, {
        id,
        callId: callId,
        sessionId: thread.id,
        createdAt: timestampFromMs(cloud.now()),
        text: asked.question,
        context: asked.context,
        multiple: asked.multiple,
        ...(asked.page && { ui: asked.page.path, uiRevisionId: savePage(work, asked.page) }),
        ...optionLists(options),
      });
      cloud.threads.update(thread, { questions: [...thread.view.questions, question] });
      tellPeople(cloud, thread, { kind: "question", body: asked.question, subjectId: id });
    }
    const closed = await work.waitFor("answer", () => {
      const pending = thread.view.questions.find((one) => one.id === id);
      if (pending && hasNew(thread)) closeQuestion(cloud, thread, pending, "withdrawn");
      return thread.view.closedQuestions.find((one) => one.id === id);
    });
    const isWithdrawn = closed.state === "withdrawn";
    const given = thread.view.closedUis.find((one) => one.id === id)?.value;
    const value = given && { value: toJson(ValueSchema, given) };
    const result: JsonObject = isWithdrawn ? { withdrawn: true } : { answer: closed.answer, ...value };
    logResult(cloud, thread, callId, result);
    return isWithdrawn ? null : { text: closed.answer, ...value };
  });
}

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
  const personId = authorOf(cloud, thread);
  const mode = cloud.state.organizations
    .find((one) => one.id === organizationId)
    ?.members.find((one) => one.personId === personId)?.approvalMode;
  // To sign in somewhere, or to lend a Mac, takes more than consent.
  if (mode === "allow_all") return kind !== ApprovalCardKind.CONNECT && !way;
  const cost = Number(work?.price?.nanousd ?? 0) / nanousdPerCredit;
  return mode === "auto" && kind === ApprovalCardKind.WORK && cost <= routineCredits;
}

const chatKinds = [
  ApprovalCardKind.WORK,
  ApprovalCardKind.BUDGET,
  ApprovalCardKind.SPACE,
  ApprovalCardKind.CONNECT,
];

const refusals: Readonly<Record<string, JsonObject>> = {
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
  for (const question of thread.view.questions) {
    closeQuestion(cloud, thread, question, "withdrawn");
    logResult(cloud, thread, question.callId, { withdrawn: true });
  }
  for (const approval of thread.view.approvals) {
    closeApproval(cloud, thread, approval, "withdrawn");
    logResult(cloud, thread, approval.callId, refusals.withdrawn!, true);
  }
}

export function hasExpired(cloud: Cloud, { expiresAt }: Approval): boolean {
  return expiresAt !== undefined && timestampMs(expiresAt) <= cloud.now();
}

function keep(
  asks: readonly ClosedAsk[],
  closed: Omit<MessageInitShape<typeof ClosedAskSchema>, "$typeName">,
): ClosedAsk[] {
  return [...asks, create(ClosedAskSchema, closed)].slice(-keptAsks);
}

function logResult(cloud: Cloud, thread: Thread, callId: string, result: JsonObject, error = false): void {
  const value = { callId, text: JSON.stringify(result), error };
  cloud.threads.append(thread, { case: "toolResult", value });
}

function optionArgument({ label, detail, sketch, image, audio, price }: Option): JsonObject {
  return {
    label,
    ...(sketch && { sketch }),
    ...(detail && { detail }),
    ...(image && { image }),
    ...(audio && { audio }),
    ...(price && { generate: true }),
  };
}

/** One list per fact, each empty when no option has it. */
function optionLists(options: readonly Option[]): Omit<MessageInitShape<typeof QuestionSchema>, "$typeName"> {
  const texts = (key: "detail" | "sketch" | "image" | "audio") =>
    options.some((one) => one[key]) ? options.map((one) => one[key] ?? "") : [];
  return {
    options: options.map((one) => one.label),
    optionDetails: texts("detail"),
    optionSketches: texts("sketch"),
    optionImages: texts("image"),
    optionAudio: texts("audio"),
    optionPrices: options.some((one) => one.price)
      ? options.map((one) => BigInt(Math.round((one.price ?? 0) * 1e6)))
      : [],
  };
}
