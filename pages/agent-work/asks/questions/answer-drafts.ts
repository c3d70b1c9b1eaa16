import { useEffect, useSyncExternalStore } from "react";
import type { ClosedAsk, Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useRequest, useSentRequests } from "~/pages/api/use-request.ts";
import { keepValues } from "~/pages/base/kept-values.ts";
import { parseRecord, textOf, textsOf } from "~/pages/base/records.ts";
import { withParagraph } from "~/pages/threads/data/drafts.ts";
import { tellIfTooLate } from "../tell-if-too-late.ts";

/** An answer begun and not sent. */
export interface AnswerDraft {
  readonly typed: string;
  /** The labels of the picked options. */
  readonly picked: readonly string[];
  /** Of the chat in which it was begun. */
  readonly draftKey?: string | undefined;
}

/** What the person does to it: they press an option, type, or enter the field. */
export type AnswerChange =
  | { readonly kind: "press"; readonly label: string }
  | { readonly kind: "type"; readonly text: string }
  | { readonly kind: "enter" };

type AskedOptions = Pick<Question, "options" | "optionPrices" | "multiple">;

/** Own words and a pick that costs credits never stand together: the pick could be bought against the words. */
export function changeAnswer(question: AskedOptions, draft: AnswerDraft, change: AnswerChange): AnswerDraft {
  const { options, multiple } = question;
  const { typed, picked } = draft;
  const unpicked = isPricedQuestion(question) ? { typed, picked: [] } : draft;
  switch (change.kind) {
    case "press": {
      const { label } = change;
      if (multiple)
        return { typed, picked: options.filter((one) => picked.includes(one) !== (one === label)) };
      return optionPrice(question, label) > 0n ? { typed, picked: [label] } : draft;
    }
    case "type":
      return { ...unpicked, typed: change.text };
    case "enter":
      return typed.trim() ? unpicked : draft;
    default:
      return change satisfies never;
  }
}

/** Some option starts a paid generation, so that a press alone must not spend anything. */
export function isPricedQuestion(question: AskedOptions): boolean {
  return !question.multiple && hasPrices(question);
}

export function hasPrices({ optionPrices }: Pick<Question, "optionPrices">): boolean {
  return optionPrices.some((price) => price !== 0n);
}

/** In micro-dollars. */
export function optionPrice({ options, optionPrices }: AskedOptions, label: string): bigint {
  return optionPrices[options.indexOf(label)] ?? 0n;
}

/** By question, so that they outlive their card, and on the disk also the window. */
export const answerDrafts = keepValues<AnswerDraft>("answer", {
  write: (draft) => JSON.stringify(draft),
  read(text) {
    const { typed, picked, draftKey } = parseRecord(text) ?? {};
    return typeof typed === "string" && Array.isArray(picked)
      ? { typed, picked: textsOf(picked), draftKey: textOf(draftKey) }
      : undefined;
  },
});
const kind = "answer";
const noAnswer: AnswerDraft = { typed: "", picked: [] };

/** Adds to the answer in the person's own words. If the question is closed by now, they come back to the chat. */
export function addToAnswer(questionId: string, text: string): void {
  const draft = answerDrafts.get(questionId) ?? noAnswer;
  answerDrafts.change([questionId, { ...draft, typed: withParagraph(draft.typed, text), picked: [] }]);
}

/** The newest of what was begun, and the way to go on with it. */
export function useAnswerDraft(
  question: Question,
  draftKey?: string,
): readonly [draft: AnswerDraft, change: (change: AnswerChange) => void] {
  const read = (): AnswerDraft => answerDrafts.get(question.id) ?? noAnswer;
  const draft = useSyncExternalStore(answerDrafts.onChange, read, read);
  const change = (next: AnswerChange): void => {
    answerDrafts.change([question.id, { ...changeAnswer(question, read(), next), draftKey }]);
  };
  return [draft, change];
}

export function useAnswer<Answer>(questionId: string, send: (answer: Answer) => Promise<unknown>) {
  return useRequest<Answer>({ about: [kind, questionId], send: (answer) => tellIfTooLate(send(answer)) });
}

/** The answer was taken. */
export function forgetAnswerDraft(questionId: string): void {
  answerDrafts.change([questionId, undefined]);
}

/** Gives the words back that were typed for a question which closed without them: somebody else may have answered it. */
export function useLeftAnswers(
  closed: readonly Pick<ClosedAsk, "id" | "answer">[] | undefined,
  giveBack: (typed: string) => void,
): void {
  const sent = useSentRequests(kind);
  useEffect(() => {
    const look = (): void => {
      for (const { id, answer } of closed ?? []) {
        const typed = answerDrafts.get(id)?.typed.trim();
        if (typed === undefined || sent.get(id)?.isPending) continue;
        answerDrafts.change([id, undefined]);
        if (!answer.includes(typed)) giveBack(typed);
      }
    };
    look();
    return answerDrafts.onChange(look);
  }, [closed, sent, giveBack]);
}

/** Calls whose question already showed where to answer it while the agent was still writing it. */
export const seenQuestionUis = new Set<string>();
