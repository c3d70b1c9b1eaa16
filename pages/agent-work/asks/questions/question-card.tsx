import { type ReactNode, use, useEffect, useState } from "react";
import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AgentFrame } from "~/pages/agent-pages/agent-frame/agent-frame.tsx";
import { answerText } from "~/pages/threads/log/answer-text.ts";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { isFreshAsk } from "../fresh-ask.ts";
import { AskCard, AskContextBlock } from "../sheet/ask-card.tsx";
import type { DrawMode } from "../sketches/sketch-view.tsx";
import {
  type AnswerDraft,
  seenQuestionUis,
  forgetAnswerDraft,
  hasPrices,
  useAnswer,
  useAnswerDraft,
} from "./answer-drafts.ts";
import { CollapsibleContext } from "./collapsible-context.tsx";
import type { OpenFile } from "./option-list.tsx";
import { type Answer, QuestionOptions } from "./question-options.tsx";

interface QuestionCardProps {
  readonly workspaceId: string;
  readonly question: Question;
  /** Of the chat that shows it. */
  readonly draftKey?: string;
  /** Who asks; empty for the chat's own agent. */
  readonly from?: string;
  /** The answer has gone out. */
  readonly onDone: () => void;
  readonly onOpenFile?: OpenFile | undefined;
  readonly stage?: QuestionStage;
  /** Stands in place of its words. */
  readonly title?: ReactNode;
  /** It shows in its own log, which tells the context already. */
  readonly inLog?: boolean;
}

/** The agent is still writing it, has written it to the end, or asks it; the person may have watched that. */
type QuestionStage = "begun" | "written" | "asked" | "watched";

interface GivenAnswer {
  readonly answer: Answer;
  /** What stands in the card while the answer is on its way, and after. */
  readonly draft: AnswerDraft;
}

/** A question of the agent's, to be answered with an option, in words or not at all. */
export function QuestionCard({
  workspaceId,
  question,
  draftKey,
  from = "",
  onDone,
  onOpenFile,
  stage = "asked",
  title,
  inLog = false,
}: QuestionCardProps) {
  const { id, callId, text, context, options } = question;
  // In a page, a press on anything could choose the dearest option.
  const ui = hasPrices(question) ? "" : question.ui;
  const client = use(SessionClientContext);
  const [draft, change] = useAnswerDraft(question, draftKey);
  const { start, sent, isPending, error } = useAnswer(id, ({ answer, draft: own }: GivenAnswer) =>
    answer.kind === "page"
      ? // What was begun in words beside the page comes back to the chat.
        answer.send()
      : client
          .answerQuestion({
            workspaceId,
            questionId: id,
            answer: sentText(question, answer, own),
            dismiss: answer.kind === "skip",
          })
          .then(() => forgetAnswerDraft(id)),
  );
  const give = (answer: Answer): void => void start({ answer, draft }).then((isDone) => isDone && onDone());

  // How the card comes is settled when it comes.
  const isDraft = stage === "begun" || stage === "written";
  const [draw] = useState((): DrawMode =>
    isDraft ? "live" : isFreshAsk(question.createdAt) && stage !== "watched" ? "whole" : "none",
  );
  const [tailEnters] = useState(() => (stage === "watched" ? !seenQuestionUis.has(callId) : draw !== "none"));
  useEffect(() => {
    if (stage === "written") seenQuestionUis.add(callId);
  }, [stage, callId]);
  const hasTail = stage !== "begun";

  const answers = (options.length > 0 || hasTail) && (
    <QuestionOptions
      workspaceId={workspaceId}
      question={question}
      draft={sent?.draft ?? draft}
      onChange={change}
      sent={sent && { ...sent.answer, isArriving: isPending }}
      onAnswer={give}
      onOpenFile={onOpenFile}
      error={error}
      drafting={isDraft}
      draw={draw}
      tail={hasTail}
      tailEnters={tailEnters}
    />
  );
  return (
    <AskCard
      from={from}
      label={from ? `${from} asks: ${text}` : text}
      question={title ?? text}
      enter={draw !== "none"}
    >
      {context && !inLog && (
        <AskContextBlock>
          <CollapsibleContext id={`question-${id}-context`} text={context} />
        </AskContextBlock>
      )}
      {ui ? (
        <AgentFrame
          workspaceId={workspaceId}
          sessionId={question.sessionId}
          ui={ui}
          framed
          shown={{
            kind: "question",
            ask: id,
            text,
            revisionId: question.uiRevisionId,
            open: {
              id,
              sent: sent && (!isPending ? "arrived" : sent.answer.kind === "skip" ? "skipping" : "arriving"),
              error,
              answer: (send) => start({ answer: { kind: "page", send }, draft }),
              skip: () => give({ kind: "skip" }),
              onDone,
              fallback: answers,
            },
          }}
        />
      ) : (
        answers
      )}
    </AskCard>
  );
}

function sentText(question: Question, answer: Exclude<Answer, { kind: "page" }>, draft: AnswerDraft): string {
  switch (answer.kind) {
    case "option":
      return answer.label;
    case "words":
      return answerText(question, draft.picked, draft.typed);
    case "skip":
      return "";
    default:
      return answer satisfies never;
  }
}
