import { useState } from "react";
import { StepMark } from "~/pages/threads/log/step-mark.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { ChevronRightIcon } from "~/pages/ui/icons.tsx";
import { RunBlockerAction } from "./run-blocker-action.tsx";
import { describeStepFailure } from "./step-failure.ts";

interface StepFailureLineProps {
  /** What the step answered. */
  readonly text: string;
  /** What the step was doing; may be empty. */
  readonly label: string;
  /** The name of the row, by which the screen finds it again. */
  readonly row: string;
}

/** A step that failed, with the reason in words or else as the step told it. */
export function StepFailureLine({ text, label, row }: StepFailureLineProps) {
  const { why, ran, way, message } = describeStepFailure(text);
  const ending = ran ? "didn’t work" : "didn’t run";
  const head = label ? `${label} · ${ending}` : `A step ${ending}`;
  return (
    <div data-row={row} data-step="" className="flex flex-wrap items-start gap-x-3 gap-y-1">
      <FailureDetail line={why ? `${head}: ${why}` : head} detail={why ? "" : message} />
      {way && <RunBlockerAction way={way} />}
    </div>
  );
}

interface FailureDetailProps {
  readonly line: string;
  /** What the line unfolds to; empty for nothing. */
  readonly detail: string;
}

export function FailureDetail({ line, detail }: FailureDetailProps) {
  const [isOpen, setOpen] = useState(false);
  const content = (
    <>
      <span className="grid h-5 shrink-0 place-items-center">
        <StepMark standing="failed" />
      </span>
      <span className="min-w-0 wrap-anywhere">{line}</span>
    </>
  );
  const look = "flex min-w-0 items-start gap-2 text-start text-sm text-fg-tertiary";
  if (!detail) return <p className={look}>{content}</p>;
  return (
    <div className="min-w-0">
      <button
        type="button"
        aria-expanded={isOpen}
        className={cn(look, "transition-colors over:text-fg")}
        onClick={() => setOpen(!isOpen)}
      >
        {content}
        <ChevronRightIcon size={14} className={cn("mt-[3px] transition-transform", isOpen && "rotate-90")} />
      </button>
      <Fold shown={isOpen}>
        <pre className="ms-6 mt-1 rounded-lg bg-fill px-3 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
          {detail}
        </pre>
      </Fold>
    </div>
  );
}
