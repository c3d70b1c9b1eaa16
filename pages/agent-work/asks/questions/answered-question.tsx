import { type ReactNode, useState } from "react";
import type { ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { TextWithMentions } from "~/pages/message-editor/text-with-mentions.tsx";
import { parseAnsweredQuestion } from "~/pages/threads/log/answer-text.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { SketchView } from "../sketches/sketch-view.tsx";

interface AnsweredQuestionProps {
  readonly call: Pick<ToolCall, "id" | "arguments">;
  /** What the call gave. */
  readonly result: string;
  /** Comes with a motion. */
  readonly appear: boolean;
}

/** A question in the log, with the answer under it as if the person had written it there. */
export function AnsweredQuestion({ call, result, appear }: AnsweredQuestionProps) {
  // Settled when it comes: a later change would play the motion again.
  const [motion] = useState(appear && "animate-fade");
  const answered = parseAnsweredQuestion(call.arguments, result);
  if (!answered) return null;
  const { question, picks, note } = answered;
  return (
    <>
      <p data-row={`q-${call.id}`} className={cn("text-base wrap-anywhere whitespace-pre-line", motion)}>
        {drawnText(question)}
      </p>
      {(picks.length > 0 || note) && (
        <div data-row={`c-${call.id}`} className={cn("flex flex-col items-end gap-1.5", motion)}>
          {picks.map(({ label, sketch }) => (
            <Bubble key={label}>
              {sketch && (
                <span className="mb-2 block w-40 rounded-lg">
                  <SketchView svg={sketch} />
                </span>
              )}
              <TextWithMentions text={label} />
            </Bubble>
          ))}
          {note && (
            <Bubble>
              <TextWithMentions text={note} />
            </Bubble>
          )}
        </div>
      )}
    </>
  );
}

function Bubble({ children }: { readonly children: ReactNode }) {
  return (
    <div className="max-w-[85%] rounded-2xl bg-fill px-4 py-2.5 text-base wrap-anywhere whitespace-pre-wrap">
      {children}
    </div>
  );
}
