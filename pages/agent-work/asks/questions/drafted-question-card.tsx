import { useState } from "react";
import type { ToolInputDraft } from "~/pages/conversation/live/thread-state.ts";
import { draftedQuestionFrom, questionFromText } from "~/pages/conversation/live/log/question-arguments.ts";
import { QuestionCard } from "./question-card.tsx";

interface DraftedQuestionCardProps {
  readonly workspaceId: string;
  readonly input: Pick<ToolInputDraft, "callId" | "value" | "logged" | "lost">;
}

const ignore = () => undefined;

/** A question while the agent writes it: its options come one by one. */
export function DraftedQuestionCard({ workspaceId, input }: DraftedQuestionCardProps) {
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
      drafting
      written={logged && !lost}
      onDone={ignore}
    />
  );
}
