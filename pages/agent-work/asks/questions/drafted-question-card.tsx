import { useState } from "react";
import { InputKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { draftedQuestionFrom, questionFromText } from "~/pages/threads/log/question-arguments.ts";
import type { ToolInputDraft } from "~/pages/threads/thread-state.ts";
import { useThreadActivity } from "~/pages/threads/thread.ts";
import { ShimmerText } from "~/pages/ui/shimmer-text.tsx";
import { QuestionCard } from "./question-card.tsx";

interface DraftedQuestionCardProps {
  readonly workspaceId: string;
  readonly sessionId: string;
}

const ignore = () => undefined;

/**
 * The question that a session's agent is writing. It follows the words by itself, so that the chat isn't drawn
 * with each of them. A question that was refused stays until there are answers of the next one to see.
 */
export function DraftedQuestionCard({ workspaceId, sessionId }: DraftedQuestionCardProps) {
  const written = useThreadActivity(workspaceId, sessionId, ({ inputs }) =>
    inputs.find(({ kind }) => kind === InputKind.QUESTION),
  );
  const [shown, setShown] = useState(written);
  const isNext = written !== undefined && written.callId !== shown?.callId;
  if (written && written !== shown && (!isNext || !shown || hasAnswers(written))) setShown(written);
  if (!shown) return null;
  return (
    <div inert={written?.callId !== shown.callId}>
      <DraftedQuestion key={shown.callId} workspaceId={workspaceId} input={shown} redrawing={isNext} />
    </div>
  );
}

function hasAnswers({ value, logged }: ToolInputDraft): boolean {
  const question = draftedQuestionFrom(value, logged, 0);
  return question !== undefined && (logged || question.options.length > 0);
}

interface DraftedQuestionProps {
  readonly workspaceId: string;
  readonly input: ToolInputDraft;
  readonly redrawing: boolean;
}

/** Its options come one by one. */
function DraftedQuestion({ workspaceId, input, redrawing }: DraftedQuestionProps) {
  const { callId, value, logged, lost } = input;
  const [shownCount, setShownCount] = useState(0);
  const drafted = draftedQuestionFrom(value, logged, shownCount);
  const count = drafted?.options.length ?? 0;
  if (count > shownCount) setShownCount(count);
  if (!drafted) return null;
  const question = lost && count === 0 ? questionFromText(drafted.text) : drafted;
  return (
    <QuestionCard
      workspaceId={workspaceId}
      question={{ ...question, callId }}
      stage={logged && !lost ? "written" : "begun"}
      title={redrawing ? <ShimmerText>Redrawing the options…</ShimmerText> : undefined}
      onDone={ignore}
    />
  );
}
