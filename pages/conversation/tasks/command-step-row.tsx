import { useId, useState } from "react";
import { stepFailureReason } from "~/pages/agent-work/blockers/step-failure.ts";
import {
  hasEnded,
  processFailureWords,
  type ProcessResult,
} from "~/pages/threads/processes/process-result.ts";
import { RenderFramesLabel } from "~/pages/threads/processes/render-frames.tsx";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { CheckIcon, ChevronRightIcon, CloseIcon } from "~/pages/ui/icons.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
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
  /** The step belongs to what the agent is doing now. */
  readonly live: boolean;
  /** The agent waits for something else. */
  readonly held?: boolean;
}

/** A command that the agent runs or ran. It unfolds to what the command wrote. */
export function CommandStepRow(props: CommandStepRowProps) {
  const { workspaceId, sessionId, id, command, render = false, result, live, held = false } = props;
  const [isOpen, setOpen] = useState(false);
  const [isOver, setOver] = useState(false);
  const content = useId();
  const isFinal = result !== undefined && hasEnded(result);
  const isWaiting = live && held && !result;
  const isRunning = !isFinal && live && !isOver && !isWaiting;
  const { words, failed } = commandWords({ ...props, waiting: isWaiting });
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
          failed ? "text-danger-fg" : "text-fg-tertiary over:text-fg",
        )}
      >
        <span aria-hidden className="grid size-4 shrink-0 place-items-center">
          {isRunning || isWaiting ? (
            <StateGlyph state={isRunning ? "working" : "queued"} label={false} />
          ) : failed ? (
            <CloseIcon size={14} />
          ) : (
            <CheckIcon size={14} />
          )}
        </span>
        <span className="min-w-0 truncate">
          {isRunning ? (
            <>
              <RollingLabel text={props.description || "Running a command"} live />
              {render && <RenderFramesLabel {...place} />}
            </>
          ) : (
            words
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
            {isFinal || (!isRunning && !isOver) ? (
              <FinishedCommandOutput result={result} />
            ) : (
              <LiveCommandOutput {...place} over={isOver} onEnd={() => setOver(true)} />
            )}
          </div>
        </Fold>
      )}
    </div>
  );
}

interface CommandWords {
  readonly words: string;
  readonly failed: boolean;
}

/** What is said of a command that isn't running. */
export function commandWords({
  description,
  result,
  waiting,
}: Pick<CommandStepRowProps, "description" | "result"> & { readonly waiting: boolean }): CommandWords {
  const reason = result?.refusal ? stepFailureReason(result.refusal) : { why: "", ran: false };
  const failure = result ? processFailureWords(result, reason) : "";
  const failed = failure !== "";
  const ending = failed ? ` · ${failure}` : "";
  if (description) return { words: description + ending, failed };
  if (waiting) return { words: "Run a command", failed };
  if (result?.state === "rejected")
    return {
      words: `A command ${reason.ran ? "didn’t work" : "didn’t run"}${reason.why && `: ${reason.why}`}`,
      failed,
    };
  return { words: `Ran a command${ending}`, failed };
}
