import { useId, useState } from "react";
import type { CallStanding } from "~/pages/threads/log/call-standing.ts";
import { couldNotLook, type LookVerdict } from "~/pages/threads/log/look-verdict.ts";
import { StepMark } from "~/pages/threads/log/step-mark.tsx";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { ChevronRightIcon } from "~/pages/ui/icons.tsx";
import { useCallStanding } from "../rows/step-line.tsx";

interface LookLineProps {
  /** Nothing while the look goes on. */
  readonly look: LookVerdict | undefined;
  /** The call that asked for the look. */
  readonly callId: string;
  readonly live: boolean;
}

/** Somebody who hadn't seen the work being made had a look at it. */
export function LookLine({ look, callId, live }: LookLineProps) {
  const [isOpen, setOpen] = useState(false);
  const id = useId();
  // The call may be answered before there is a verdict.
  const asked = useCallStanding(callId);
  const standing = look
    ? look.verdict === couldNotLook.verdict
      ? "failed"
      : "done"
    : live
      ? "running"
      : asked;
  const line = (
    <>
      <StepMark standing={standing} />
      <RollingLabel text={lookText(look, standing)} live={standing === "running"} />
    </>
  );
  const place = "flex max-w-full min-w-0 items-center gap-2 text-start text-sm text-fg-tertiary";
  if (!look || (!look.summary && !look.findings.length)) return <div className={place}>{line}</div>;
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={id}
        className={cn(place, "transition-colors over:text-fg")}
        onClick={() => setOpen(!isOpen)}
      >
        {line}
        <ChevronRightIcon size={14} className={cn("shrink-0 transition-[rotate]", isOpen && "rotate-90")} />
      </button>
      <Fold shown={isOpen}>
        <div id={id} className="ms-6 mt-1 grid gap-1 text-sm text-fg-secondary">
          {look.summary && <p>{look.summary}</p>}
          {look.findings.length > 0 && (
            <ul className="list-disc ps-4">
              {look.findings.map(({ problem }) => (
                <li key={problem}>{problem}</li>
              ))}
            </ul>
          )}
        </div>
      </Fold>
    </div>
  );
}

function lookText(look: LookVerdict | undefined, standing: CallStanding): string {
  if (!look) return standing === "done" ? "Had a fresh look" : "Having a fresh look";
  const { verdict, findings } = look;
  if (verdict === "could_not_look") return "Couldn’t have a fresh look";
  const found = verdict === "looks_right" ? "looks right" : `${countOf(findings.length, "thing")} to fix`;
  return `Had a fresh look · ${found}`;
}
