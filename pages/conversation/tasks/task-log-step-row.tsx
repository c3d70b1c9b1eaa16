/*
 * Draws one step of a task's log, choosing the form by `shown.as`. The standing is worked out
 * once, before that choice, and goes on to the command, packages, library and plain forms. Plain
 * and packages lines take their words from it, while a library step takes them from its answer. A
 * packages check or library step that failed becomes a line with a detail instead.
 */
import type { ReactNode } from "react";
import { FailureDetail, StepFailureLine } from "~/pages/agent-work/blockers/step-failure-line.tsx";
import { stepFailureReason } from "~/pages/agent-work/blockers/step-failure.ts";
import type { CallStanding } from "~/pages/threads/log/call-standing.ts";
import { StepMark } from "~/pages/threads/log/step-mark.tsx";
import type { ProcessResult } from "~/pages/threads/processes/process-result.ts";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { useCallStanding } from "../rows/step-line.tsx";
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
  /** A later row tells how it goes on. */
  readonly awaited: boolean;
}

export function TaskLogStepRow(props: TaskLogStepRowProps) {
  const { workspaceId, taskId, step, answer, process, awaited } = props;
  const { key, label, doing, shown } = step;
  // A command's standing is looked up by its process's id, any other step's by its key. The hook
  // stays above the switch, since React needs the same hooks on each render.
  const own = useCallStanding(shown.as === "command" ? shown.id : key);
  // Only "running" is replaced: a later row then carries the progress, and the label here is no
  // longer live. A step that is done or failed keeps its standing.
  const standing = awaited && own === "running" ? "unfinished" : own;
  switch (shown.as) {
    case "command":
      return (
        <CommandStepRow
          {...shown}
          workspaceId={workspaceId}
          sessionId={taskId}
          result={process}
          standing={standing}
        />
      );
    case "packages":
      return <PackagesCheckLine names={shown.names} process={process} standing={standing} />;
    case "library": {
      const { text, failed, detail } = libraryResultLine(shown.save, answer);
      if (failed) return <FailureDetail line={text} detail={detail} />;
      return <StepText standing={standing}>{text}</StepText>;
    }
    case "failure":
      return <StepFailureLine text={shown.text} label={doing} row={`t-${key}`} />;
    case "line":
      // Any standing but "done" gets the `doing` words, "failed" and "unfinished" included.
      return <StepText standing={standing}>{standing === "done" ? label : doing}</StepText>;
    default:
      // A new form of `shown` without a case above fails to compile here.
      return shown satisfies never;
  }
}

interface StepTextProps {
  readonly standing: CallStanding;
  readonly children: string;
}

function StepText({ standing, children }: StepTextProps): ReactNode {
  return (
    <div data-step="" className="flex min-w-0 items-center gap-2 text-sm text-fg-tertiary">
      <StepMark standing={standing} />
      <RollingLabel text={children} live={standing === "running"} />
    </div>
  );
}

interface PackagesCheckLineProps {
  readonly names: string;
  readonly process: ProcessResult | undefined;
  readonly standing: CallStanding;
}

/** Which programs and packages a task looked for on its computer. */
function PackagesCheckLine({ names, process, standing }: PackagesCheckLineProps) {
  if (standing === "done") return <StepText standing={standing}>{`Checked packages: ${names}`}</StepText>;
  if (standing !== "failed") return <StepText standing={standing}>{`Checking packages: ${names}…`}</StepText>;
  const detail = process?.output.trim() ?? "";
  // A missing process lands here too, with an empty detail; below this line `process` is known to
  // exist.
  if (process?.state !== "rejected")
    return <FailureDetail line={`Couldn’t check for ${names}`} detail={detail} />;
  const { why } = stepFailureReason(process.refusal ?? "");
  // An empty `why` drops the colon as well: for `jq` the line is then just "Didn’t check for jq".
  return <FailureDetail line={`Didn’t check for ${names}${why && `: ${why}`}`} detail={detail} />;
}
