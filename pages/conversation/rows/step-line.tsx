import type { ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { StepFailureLine } from "~/pages/agent-work/blockers/step-failure-line.tsx";
import { useShared } from "~/pages/base/shared-value.ts";
import { parseToolError } from "~/pages/threads/data/tool-errors.ts";
import { CallFactsContext } from "~/pages/threads/log/contexts.ts";
import { useHeldText } from "~/pages/threads/words/held-text.ts";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { stepDoingLabel, stepDoneLabel, stepLabelOrThinking } from "~/pages/threads/words/step-label.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { CheckIcon, CloseIcon } from "~/pages/ui/icons.tsx";

export const failureMark = <CloseIcon size={14} />;

/** One step of the agent's, while it runs and afterwards. */
export function StepLine({ call }: { readonly call: ToolCall }) {
  const { words, mark, spinning, failure } = useStepState(call);
  const row = `c-${call.id}`;
  if (failure !== undefined && !parseToolError(failure).unavailable)
    return <StepFailureLine text={failure} label={stepDoingLabel(call)} icon={failureMark} row={row} />;
  return (
    <div
      data-row={row}
      data-step=""
      role="status"
      className="flex items-center gap-2 text-sm text-fg-tertiary"
    >
      <StepMark mark={mark} />
      <RollingLabel text={words} live={spinning} />
    </div>
  );
}

type Mark = "done" | "failed" | "spinning" | undefined;

export function StepMark({ mark }: { readonly mark: Mark }) {
  return (
    <span aria-hidden className="grid size-4 shrink-0 place-items-center">
      {mark === "done" && <CheckIcon size={14} />}
      {mark === "failed" && failureMark}
      {mark === "spinning" && <Spinner size="sm" />}
    </span>
  );
}

interface StepState {
  readonly words: string;
  readonly mark: Mark;
  readonly spinning: boolean;
  /** What the step answered when it failed. */
  readonly failure: string | undefined;
}

export function useStepState(call: ToolCall): StepState {
  const { id } = call;
  const error = useShared(CallFactsContext, ({ results }) => results.get(id));
  const text = useShared(CallFactsContext, ({ texts }) => texts.get(id));
  const isWaiting = useShared(CallFactsContext, ({ results, live }) => live && !results.has(id));
  // A step that is over at once still shows for as long as it takes to read it.
  const isDone = useHeldText(error === false ? "done" : "doing") === "done";
  const spinning = isWaiting || (error === false && !isDone);
  return {
    words: isDone ? stepDoneLabel(call) : stepLabelOrThinking(call),
    mark: isDone ? "done" : error ? "failed" : spinning ? "spinning" : undefined,
    spinning,
    failure: error ? (text ?? "") : undefined,
  };
}
