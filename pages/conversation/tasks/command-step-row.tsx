import { useId, useState } from "react";
import { stepFailureReason } from "~/pages/agent-work/blockers/step-failure.ts";
import type { CallStanding } from "~/pages/threads/log/call-standing.ts";
import { StepMark } from "~/pages/threads/log/step-mark.tsx";
import { processFailureWords, type ProcessResult } from "~/pages/threads/processes/process-result.ts";
import { RenderFramesLabel } from "~/pages/threads/processes/render-frames.tsx";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { idleCommandWords } from "~/pages/threads/words/step-label.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { ChevronRightIcon } from "~/pages/ui/icons.tsx";
import { FinishedCommandOutput, LiveCommandOutput } from "./command-output.tsx";

interface CommandStepRowProps {
  readonly workspaceId: string;
  readonly sessionId: string;
  /** The process's. */
  readonly id: string;
  readonly command: string;
  /** What the command is for; may be empty. */
  readonly description: string;
  /** It renders frames, which can be counted. */
  readonly render?: boolean;
  readonly result: ProcessResult | undefined;
  readonly standing: CallStanding;
}

/** A command that the agent runs or ran. It unfolds to what the command wrote. */
export function CommandStepRow(props: CommandStepRowProps) {
  const { workspaceId, sessionId, id, command, render = false, result } = props;
  const [isOpen, setOpen] = useState(false);
  const [isOver, setOver] = useState(false);
  const content = useId();
  // How it went is known only from its result.
  const standing = isOver && props.standing === "running" ? "unfinished" : props.standing;
  const isRunning = standing === "running";
  const hasFailed = standing === "failed";
  const place = { workspaceId, sessionId, processId: id };
  return (
    <div data-step="" className="min-w-0">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? content : undefined}
        onClick={() => setOpen(!isOpen)}
        className={cn(
          "flex min-h-5 max-w-full items-center gap-2 text-start text-sm transition-colors pointer-coarse:min-h-8",
          hasFailed ? "text-danger-fg" : "text-fg-tertiary over:text-fg",
        )}
      >
        <StepMark standing={standing} />
        <span className="min-w-0 truncate">
          {isRunning ? (
            <>
              <RollingLabel text={props.description || "Running a command"} live />
              {render && <RenderFramesLabel {...place} />}
            </>
          ) : (
            commandWords(props.description, standing, result)
          )}
          {!props.description && command && (
            <span className="sr-only">: {command.trimStart().split("\n", 1)[0]}</span>
          )}
        </span>
        <ChevronRightIcon size={14} className={cn("shrink-0 transition-transform", isOpen && "rotate-90")} />
      </button>
      {isOpen && (
        <Fold shown appear>
          <div id={content} className="ms-6 mt-1 mb-2 grid gap-2">
            {command && (
              <pre className="max-h-24 overflow-y-auto rounded-lg bg-fill px-3 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
                $ {command}
              </pre>
            )}
            {result && result.exitCode !== 0 && <p className="text-meta">Exit code {result.exitCode}</p>}
            {props.standing === "running" ? (
              <LiveCommandOutput {...place} over={isOver} onEnd={() => setOver(true)} />
            ) : (
              <FinishedCommandOutput result={result} />
            )}
          </div>
        </Fold>
      )}
    </div>
  );
}

/** What is said of a command that isn't running. */
export function commandWords(
  description: string,
  standing: CallStanding,
  result: ProcessResult | undefined,
): string {
  const reason = result?.refusal ? stepFailureReason(result.refusal) : { why: "", ran: false };
  const failure = result ? processFailureWords(result, reason) : "";
  const ending = failure && ` · ${failure}`;
  if (description) return description + ending;
  if (!result && (standing === "waiting" || standing === "unfinished")) return idleCommandWords;
  if (result?.state === "rejected")
    return `A command ${reason.ran ? "didn’t work" : "didn’t run"}${reason.why && `: ${reason.why}`}`;
  return `Ran a command${ending}`;
}
