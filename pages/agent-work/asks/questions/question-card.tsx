import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useState } from "react";
import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AgentFrame } from "~/pages/agent-pages/agent-frame/agent-frame.tsx";
import { answerText } from "~/pages/threads/log/answer-text.ts";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { isFreshAsk } from "../fresh-ask.ts";
import { AskCard, AskContextBlock } from "../sheet/ask-card.tsx";
import type { DrawMode } from "../sketches/sketch-view.tsx";
import { type AnswerDraft, seenQuestionUis, sendAnswer, useAnswerDraft } from "./answer-drafts.ts";
import { CollapsibleContext } from "./collapsible-context.tsx";
import type { OpenFile } from "./option-list.tsx";
import { type Answer, QuestionOptions } from "./question-options.tsx";

interface QuestionCardProps {
  readonly workspaceId: string;
  readonly question: Question;
  /** Who asks; empty for the chat's own agent. */
  readonly from?: string;
  /** The answer has gone out. */
  readonly onDone: () => void;
  readonly onOpenFile?: OpenFile | undefined;
  /** The agent is still writing it. */
  readonly drafting?: boolean;
  /** It is drafted to the end. */
  readonly written?: boolean;
  /** It was refused, and the agent writes it again. */
  readonly redrawing?: boolean;
  /** The person saw it being written. */
  readonly watched?: boolean;
  /** It shows in its own log, which tells the context already. */
  readonly inLog?: boolean;
}

interface GivenAnswer {
  readonly answer: Answer;
  /** What stands in the card while the answer is on its way, and after. */
  readonly draft: AnswerDraft;
}

/** A question of the agent's, to be answered with an option, in words or not at all. */
export function QuestionCard({
  workspaceId,
  question,
  from = "",
  onDone,
  onOpenFile,
  drafting = false,
  written = false,
  redrawing = false,
  watched = false,
  inLog = false,
}: QuestionCardProps) {
  const { id, callId, text, context, options, ui } = question;
  const client = use(SessionClientContext);
  const [draft, change] = useAnswerDraft(question);
  const {
    mutate,
    variables: given,
    isPending,
    isSuccess,
    error,
  } = useMutation({
    mutationFn: (own: GivenAnswer) =>
      sendAnswer(id, () =>
        client.answerQuestion({
          workspaceId,
          questionId: id,
          answer: sentText(question, own),
          dismiss: own.answer.kind === "skip",
        }),
      ),
    onSuccess: onDone,
  });
  const sent = isPending || isSuccess ? given : undefined;

  // How the card comes is settled when it comes.
  const [draw] = useState((): DrawMode =>
    drafting ? "live" : isFreshAsk(question.createdAt) && !watched ? "whole" : "none",
  );
  const [tailEnters] = useState(() => drafting || (watched ? !seenQuestionUis.has(callId) : draw !== "none"));
  const hasTail = !drafting || written;
  useEffect(() => {
    if (drafting && written) seenQuestionUis.add(callId);
  }, [drafting, written, callId]);

  const answers = (options.length > 0 || hasTail) && (
    <QuestionOptions
      workspaceId={workspaceId}
      question={question}
      draft={sent?.draft ?? draft}
      onChange={change}
      sent={sent && { ...sent.answer, isArriving: isPending }}
      onAnswer={(answer) => mutate({ answer, draft })}
      onOpenFile={onOpenFile}
      error={error}
      drafting={drafting}
      draw={draw}
      tail={hasTail}
      tailEnters={tailEnters}
    />
  );
  return (
    <AskCard
      from={from}
      label={from ? `${from} asks: ${text}` : text}
      question={redrawing ? <span className="shimmer-text">Redrawing the options…</span> : text}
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
            questionId: id,
            text,
            revisionId: question.uiRevisionId,
            onDone,
            fallback: answers,
          }}
        />
      ) : (
        answers
      )}
    </AskCard>
  );
}

function sentText(question: Question, { answer, draft }: GivenAnswer): string {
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
