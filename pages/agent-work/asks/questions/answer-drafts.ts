import { onOtherPerson } from "~/pages/base/unsent-work.ts";

interface AnswerDraft {
  readonly answer: string;
  /** The labels of the picked options. */
  readonly picked: readonly string[];
}

/** Answers begun and not sent, by question, so that they outlive their card. */
const questionDrafts = new Map<string, AnswerDraft>();

onOtherPerson(() => questionDrafts.clear());

export function readAnswerDraft(questionId: string): AnswerDraft {
  return questionDrafts.get(questionId) ?? { answer: "", picked: [] };
}

export function keepAnswerDraft(questionId: string, draft: AnswerDraft): void {
  if (draft.answer || draft.picked.length > 0) questionDrafts.set(questionId, draft);
  else questionDrafts.delete(questionId);
}

export function dropAnswerDraft(questionId: string): void {
  questionDrafts.delete(questionId);
}

/** Calls whose question already showed where to answer it while the agent was still writing it. */
export const seenQuestionUis = new Set<string>();
