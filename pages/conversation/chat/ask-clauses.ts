import { withoutHiddenSigns } from "~/packages/agreed/hidden-signs.ts";
import {
  ApprovalCardKind,
  type ClosedAsk,
  type Entry,
  type View,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { approvalKindOf } from "~/pages/agent-work/asks/approvals/approval-kinds.ts";
import { approvalSummary } from "~/pages/agent-work/asks/approvals/approval-texts.ts";
import { groupBy } from "~/pages/base/group-by.ts";
import { mentionsToPlainText } from "~/pages/base/mentions.ts";
import { type Clause, closedAskClauses, type ClosedAskItem } from "~/pages/threads/log/clauses.ts";
import { isAgentText, messageOf } from "~/pages/threads/log/entry-texts.ts";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import { closedAskVerbs } from "~/pages/threads/words/closed-ask-verbs.ts";

/** The questions and requests that ended, under the last thing that the agent had said by then. */
export function askClauses(
  view: Pick<View, "closedQuestions" | "closedApprovals"> | undefined,
  sessionId: string,
  entries: readonly Entry[],
  name: string,
): ReadonlyMap<string, readonly Clause[]> {
  const { closedQuestions = [], closedApprovals = [] } = view ?? {};
  const isOwn = (ask: ClosedAsk): boolean => ask.sessionId === sessionId;
  const items = [
    ...closedQuestions.filter(isOwn).map((ask) => closedQuestion(ask, name)),
    ...closedApprovals.filter(isOwn).map(closedApproval),
  ].toSorted((one, other) => one.at - other.at);
  if (!items.length) return none;
  const said = entries.filter(isAgentText);
  const homes = groupBy(items, ({ at }) => {
    const home = said.findLast((entry) => timestampMs(entry.createdAt) <= at);
    return home && messageOf(home)?.messageId;
  });
  return new Map([...homes].flatMap(([id, asks]) => (id ? [[id, closedAskClauses(asks)]] : [])));
}

const none: ReadonlyMap<string, readonly Clause[]> = new Map();

function closedQuestion({ id, state, text, answer, createdAt }: ClosedAsk, name: string): ClosedAskItem {
  const isAnswered = state === "answered" || state === "answered_by_agent";
  const words = withoutHiddenSigns(mentionsToPlainText(answer)).trim();
  return {
    id,
    at: timestampMs(createdAt),
    state,
    verb: state === "answered_by_agent" ? `${name} answered` : (closedAskVerbs[state] ?? "Answered"),
    about: withoutHiddenSigns(text),
    ...(isAnswered && words && { answer: words.replace(/(?<!\s)\s*\n\s*/g, ", ") }),
    noun: "question",
  };
}

function closedApproval({ id, state, card, createdAt }: ClosedAsk): ClosedAskItem {
  return {
    id,
    at: timestampMs(createdAt),
    state,
    verb: closedAskVerbs[state] ?? "Allowed",
    about: approvalSummary(card),
    noun: approvalKindOf(card) === ApprovalCardKind.COMMAND ? "command" : "request",
  };
}
