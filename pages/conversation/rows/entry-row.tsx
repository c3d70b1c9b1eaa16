import { memo } from "react";
import type { Entry, ToolCall, ToolResult } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { StepFailureLine } from "~/pages/agent-work/blockers/step-failure-line.tsx";
import { useShared } from "~/pages/base/shared-value.ts";
import { parseToolError } from "~/pages/threads/data/tool-errors.ts";
import { callLook } from "~/pages/threads/log/call-looks.ts";
import { QuietCallsContext, SettledContext } from "~/pages/threads/log/contexts.ts";
import { isStepCall } from "~/pages/threads/log/thought-spans.ts";
import { stepDoingLabel } from "~/pages/threads/words/step-label.ts";
import { AgentMessage } from "./agent-message.tsx";
import { StepFold } from "./step-fold.tsx";

interface EntryRowProps {
  readonly entry: Entry;
  readonly block: string;
  /** The call before which the block's fold button stands; nothing when it stands elsewhere. */
  readonly first: string | undefined;
  /** The agent's name. */
  readonly name: string;
  readonly settled: boolean;
  /** What a tool result answers. */
  readonly call: ToolCall | undefined;
}

/** Everything in a log but the person's own messages. */
export const EntryRow = memo(function EntryRow({ settled, ...props }: EntryRowProps) {
  return (
    <SettledContext value={settled}>
      <EntryContent {...props} />
    </SettledContext>
  );
});

function EntryContent({ entry, block, first, name, call }: Omit<EntryRowProps, "settled">) {
  const { seq, body } = entry;
  const row = `e-${seq}`;
  switch (body.case) {
    case "message":
      return <AgentMessage name={name} message={body.value} seq={seq} block={block} first={first} />;
    case "toolResult":
      return call ? <ResultFailure result={body.value} call={call} block={block} row={row} /> : null;
    case "turnOutcome":
      if (body.value.outcome !== "aborted") return null;
      return (
        <p data-row={row} className="text-base text-fg-tertiary">
          Stopped.
        </p>
      );
    case "summary":
      return (
        <p data-row={row} className="text-center text-meta">
          Earlier messages were summarized for {name}.
        </p>
      );
    case "subagentUpdate":
    case "work":
    case undefined:
      return null;
    default:
      return body satisfies never;
  }
}

interface ResultFailureProps {
  readonly result: ToolResult;
  readonly call: ToolCall;
  readonly block: string;
  readonly row: string;
}

/** The failure of a call that has no line of its own. */
function ResultFailure({ result: { text, error }, call, block, row }: ResultFailureProps) {
  const isQuiet = useShared(QuietCallsContext, (quiet) => quiet.has(call.id));
  if (!error || isQuiet || isStepCall(call) || callLook(call).chat === "offer") return null;
  if (parseToolError(text).unavailable) return null;
  return (
    <StepFold block={block}>
      <StepFailureLine text={text} label={stepDoingLabel(call)} row={row} />
    </StepFold>
  );
}
