import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useState } from "react";
import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AgentFrame } from "~/pages/agent-pages/agent-frame/agent-frame.tsx";
import { SessionClientContext } from "~/pages/conversation/live/session-client.ts";
import { isFreshAsk } from "../fresh-ask.ts";
import { AskCard, AskContextBlock } from "../sheet/ask-card.tsx";
import type { DrawMode } from "../sketches/sketch-view.tsx";
import { dropAnswerDraft, keepAnswerDraft, readAnswerDraft, seenQuestionUis } from "./answer-drafts.ts";
import { answerText } from "~/pages/conversation/live/log/answer-text.ts";
import { CollapsibleContext } from "./collapsible-context.tsx";
import type { OpenFile } from "./option-list.tsx";
import { QuestionOptions } from "./question-options.tsx";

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
  /** The person saw it being written. */
  readonly watched?: boolean;
  /** It shows in its own log, which tells the context already. */
  readonly inLog?: boolean;
}

interface Answer {
  readonly text: string;
  /** The option that was chosen by itself. */
  readonly option?: string;
  readonly dismiss?: boolean;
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
  watched = false,
  inLog = false,
}: QuestionCardProps) {
  const { id, callId, text, context, options, ui } = question;
  const client = use(SessionClientContext);
  const [{ answer, picked }, setDraft] = useState(() => readAnswerDraft(id));
  const change = (draft: Partial<ReturnType<typeof readAnswerDraft>>): void => {
    const next = { answer, picked, ...draft };
    setDraft(next);
    keepAnswerDraft(id, next);
  };
  const { mutate, variables, isPending, isSuccess, error } = useMutation({
    mutationFn: ({ text: said, dismiss = false }: Answer) =>
      client.answerQuestion({ workspaceId, questionId: id, answer: said, dismiss }),
    onSuccess: () => {
      dropAnswerDraft(id);
      onDone();
    },
  });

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
      picked={picked}
      onPick={(labels) => change({ picked: labels })}
      onChoose={(option) => mutate({ text: option, option })}
      onOpenFile={onOpenFile}
      busy={isPending || isSuccess}
      choosing={isPending || isSuccess ? variables.option : undefined}
      sending={isPending && variables.option === undefined && !variables.dismiss}
      answer={answer}
      onAnswerChange={(typed) => change({ answer: typed })}
      onSend={() => mutate({ text: answerText(question, picked, answer) })}
      skip={{
        onSkip: () => mutate({ text: "", dismiss: true }),
        pending: isPending && variables.dismiss === true,
      }}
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
      question={text}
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
