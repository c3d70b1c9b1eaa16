import { useAskForCredits } from "~/pages/agent-work/blockers/ask-for-credits.ts";
import { describeBlockedAdvice } from "~/pages/agent-work/blockers/blocked-advice.ts";
import { RunBlockerAction } from "~/pages/agent-work/blockers/run-blocker-action.tsx";
import { describeRunStop, type RunStop } from "~/pages/agent-work/blockers/run-stop.ts";
import type { Way } from "~/pages/base/ways.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { StateGlyph, type TaskState } from "~/pages/ui/state-glyph.tsx";
import { logTimeText } from "./log-time.ts";
import type { TaskLogOutcome } from "./task-log-rows.ts";

interface OutcomeWords {
  readonly state: TaskState;
  readonly words: string;
  readonly way?: Way;
}

interface OutcomeLineProps {
  readonly end: TaskLogOutcome;
  /** The agent's. */
  readonly name: string;
}

/** How a turn of a task ended, and what helps when it fell short. */
export function OutcomeLine({ end, name }: OutcomeLineProps) {
  const { asks } = useAskForCredits(end.failureCode === "insufficient_funds");
  const { state, words, way } = outcomeWords(end, name, asks);
  const isShort = state === "failed" || state === "blocked";
  return (
    <div
      role={isShort ? "alert" : undefined}
      title={logTimeText(end.at)}
      className={cn(
        "flex flex-wrap items-center gap-2 text-sm",
        isShort ? "text-danger-fg" : "text-fg-tertiary",
      )}
    >
      <StateGlyph state={state} label={false} />
      <span className="min-w-0 flex-1 wrap-anywhere">{words}</span>
      {way && <RunBlockerAction way={way} />}
    </div>
  );
}

export function outcomeWords(
  { outcome, failureCode, finish, stepCode }: Omit<TaskLogOutcome, "at">,
  name: string,
  ask: boolean,
): OutcomeWords {
  if (outcome === "aborted") return { state: "stopped", words: "Stopped" };
  if (outcome !== "completed") return told(describeRunStop(failureCode, { task: true, name, ask }));
  const advice = describeBlockedAdvice(stepCode, finish, true);
  if (advice) return told(advice);
  if (finish === "blocked") return { state: "blocked", words: "Blocked. Send a message to help it on." };
  if (finish === "failed")
    return { state: "failed", words: `${name} couldn’t finish this. Send a message to try again.` };
  return { state: "done", words: "Done" };
}

function told({ what, next, way }: RunStop): OutcomeWords {
  return { state: "failed", words: `${what} ${next}`, ...(way && { way }) };
}
