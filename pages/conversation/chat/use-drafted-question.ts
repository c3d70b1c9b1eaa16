import { useState } from "react";
import { InputKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { CallFacts } from "~/pages/threads/log/call-facts.ts";
import { draftedQuestionFrom } from "~/pages/threads/log/question-arguments.ts";
import { useThreadActivity } from "~/pages/threads/thread.ts";

interface DraftedQuestion {
  /** Stays the same while a question that was refused is written again. */
  readonly key: string;
  readonly callId: string;
}

/** The question that the agent is writing, once there are words of it to show, until it is asked or given up. */
export function useDraftedQuestion(
  workspaceId: string,
  sessionId: string,
  { standings, live }: Pick<CallFacts, "standings" | "live">,
): string | undefined {
  const written = useThreadActivity(
    workspaceId,
    sessionId,
    ({ inputs }) =>
      inputs.find(
        ({ kind, value, logged }) =>
          kind === InputKind.QUESTION && draftedQuestionFrom(value, logged, 0)?.text.trim(),
      )?.callId,
  );
  const [known, setKnown] = useState<DraftedQuestion>();
  const next = followDraft(known, written, (callId) => live && standings.get(callId) === "failed");
  if (next !== known) setKnown(next);
  return next?.key;
}

function followDraft(
  before: DraftedQuestion | undefined,
  written: string | undefined,
  isRefused: (callId: string) => boolean,
): DraftedQuestion | undefined {
  const refused = before && isRefused(before.callId) ? before : undefined;
  if (written === undefined) return refused;
  return written === before?.callId ? before : { key: refused?.key ?? written, callId: written };
}
