import type { ReactNode } from "react";
import { FailureDetail, StepFailureLine } from "~/pages/agent-work/blockers/step-failure-line.tsx";
import { stepFailureReason } from "~/pages/agent-work/blockers/step-failure.ts";
import type { ProcessResult } from "~/pages/threads/processes/process-result.ts";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { CheckIcon } from "~/pages/ui/icons.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
import { failureMark } from "../rows/step-line.tsx";
import { CommandStepRow } from "./command-step-row.tsx";
import { libraryResultLine } from "./library-result.ts";
import type { TaskLogStep } from "./task-log-steps.ts";

interface TaskLogStepRowProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly step: TaskLogStep;
  /** What the step answered; nothing while it runs. */
  readonly answer: string | undefined;
  readonly process: ProcessResult | undefined;
  /** The step belongs to the turn that goes on. */
  readonly live: boolean;
  /** The turn waits for something else. */
  readonly held: boolean;
}

/** One step in a task's log. */
export function TaskLogStepRow(props: TaskLogStepRowProps) {
  const { workspaceId, taskId, step, answer, process, live, held } = props;
  const { key, label, doing, shown } = step;
  switch (shown.as) {
    case "command":
      return (
        <CommandStepRow
          {...shown}
          workspaceId={workspaceId}
          sessionId={taskId}
          result={process}
          live={live}
          held={held}
        />
      );
    case "packages":
      return <PackagesCheckLine names={shown.names} process={process} live={live} />;
    case "library": {
      const { text, failed, detail } = libraryResultLine(shown.save, answer);
      if (failed) return <FailureDetail line={text} detail={detail} icon={failureMark} />;
      return <StepText mark={answer === undefined && live ? "working" : "done"}>{text}</StepText>;
    }
    case "failure":
      return <StepFailureLine text={shown.text} label={doing} icon={failureMark} row={`t-${key}`} />;
    case "line": {
      const isRunning = doing !== "" && live && answer === undefined;
      if (!isRunning) return <StepText mark="done">{label}</StepText>;
      return held ? (
        <StepText mark="queued">{doing}</StepText>
      ) : (
        <StepText mark="working">
          <RollingLabel text={doing} live />
        </StepText>
      );
    }
    default:
      return shown satisfies never;
  }
}

interface StepTextProps {
  readonly mark: "working" | "queued" | "done";
  readonly children: ReactNode;
}

function StepText({ mark, children }: StepTextProps) {
  return (
    <div data-step="" className="flex min-w-0 items-center gap-2 text-sm text-fg-tertiary">
      <span aria-hidden className="grid size-4 shrink-0 place-items-center">
        {mark === "done" ? <CheckIcon size={14} /> : <StateGlyph state={mark} label={false} />}
      </span>
      <span className="min-w-0 truncate">{children}</span>
    </div>
  );
}

interface PackagesCheckLineProps {
  readonly names: string;
  readonly process: ProcessResult | undefined;
  readonly live: boolean;
}

/** Which programs and packages a task looked for on its computer. */
function PackagesCheckLine({ names, process, live }: PackagesCheckLineProps) {
  const detail = process?.output.trim() ?? "";
  const state = process?.state;
  switch (state) {
    case "rejected": {
      const { why } = stepFailureReason(process?.refusal ?? "");
      const line = `Didn’t check for ${names}${why && `: ${why}`}`;
      return <FailureDetail line={line} detail={detail} icon={failureMark} />;
    }
    case "failed":
    case "cancelled":
    case "timed_out":
    case "outcome_unknown":
      return <FailureDetail line={`Couldn’t check for ${names}`} detail={detail} icon={failureMark} />;
    case "completed":
    case "running":
    case undefined: {
      const isRunning = state ? state === "running" : live;
      if (!isRunning) return <StepText mark="done">Checked packages: {names}</StepText>;
      return (
        <StepText mark="working">
          <RollingLabel text={`Checking packages: ${names}…`} live />
        </StepText>
      );
    }
    default:
      return state satisfies never;
  }
}
