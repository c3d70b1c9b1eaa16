import type { ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { StepFailureLine } from "~/pages/agent-work/blockers/step-failure-line.tsx";
import { useShared } from "~/pages/base/shared-value.ts";
import type { CallStanding } from "~/pages/threads/log/call-standing.ts";
import { CallFactsContext } from "~/pages/threads/log/contexts.ts";
import { StepMark } from "~/pages/threads/log/step-mark.tsx";
import { useHeldText } from "~/pages/threads/words/held-text.ts";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { stepDoingLabel, stepDoneLabel, stepLabelOrThinking } from "~/pages/threads/words/step-label.ts";

/** One step of the agent's, while it runs and afterwards. */
export function StepLine({ call }: { readonly call: ToolCall }) {
  const standing = useHeldStanding(call.id);
  const answer = useShared(CallFactsContext, ({ texts }) => texts.get(call.id));
  const row = `c-${call.id}`;
  if (standing === "failed")
    return <StepFailureLine text={answer ?? ""} label={stepDoingLabel(call)} row={row} />;
  return (
    <div
      data-row={row}
      data-step=""
      role="status"
      aria-live="off"
      className="flex items-center gap-2 text-sm text-fg-tertiary"
    >
      <StepMark standing={standing} />
      <RollingLabel
        text={standing === "done" ? stepDoneLabel(call) : stepLabelOrThinking(call)}
        live={standing === "running"}
      />
    </div>
  );
}

export function useCallStanding(callId: string): CallStanding {
  return useShared(CallFactsContext, ({ standings }) => standings.get(callId) ?? "unfinished");
}

/** A step that is over at once still shows for as long as it takes to read it. */
function useHeldStanding(callId: string): CallStanding {
  const standing = useCallStanding(callId);
  const isDone = useHeldText(standing === "done" ? "done" : "doing", callId) === "done";
  return standing === "done" && !isDone ? "running" : standing;
}
