import type { ReactNode } from "react";
import { buyCreditsWay, connectMacWay } from "~/pages/base/ways.ts";
import { useAskForCredits } from "../blockers/ask-for-credits.ts";
import { describeRunStop, isRetryableRunCode } from "../blockers/run-stop.ts";
import { type AgainTarget, ExplanationBox } from "./explanation-box.tsx";

/** The task needs programs that only a Mac has. */
export function NoComputerExplanation({ runtimes }: { readonly runtimes: readonly string[] }) {
  const names = runtimes.map(runtimeLabel).join(" and ");
  return (
    <ExplanationBox
      what={
        names
          ? `No computer with ${names} is connected to your organization.`
          : "No computer you can use is connected to your organization."
      }
      next={
        names
          ? `Cloud computers don’t have ${names} yet. Connect a Mac with ${names}, then send a message to try again.`
          : "Cloud computers aren’t available yet. Connect a Mac to run this, then send a message to try again."
      }
      way={connectMacWay()}
    />
  );
}

/** "blender.app" is known as "Blender". */
function runtimeLabel(name: string): string {
  const [label = ""] = name.split(".", 1);
  return label.charAt(0).toUpperCase() + label.slice(1);
}

interface LimitProps {
  /** How many computers the organization may use at once, when that is known. */
  readonly limit: number | undefined;
  readonly again: AgainTarget;
}

export function CloudLimitExplanation({ limit, again }: LimitProps) {
  const hasNone = limit === 0;
  return (
    <ExplanationBox
      what={hasNone ? "Your organization has no cloud computers." : computersInUse(limit, "cloud computer")}
      next={
        hasNone
          ? "Connect a Mac to run this."
          : "Connect a Mac to run this, or try again once a teammate’s computer is free."
      }
      way={connectMacWay()}
      again={hasNone ? undefined : again}
    />
  );
}

export function GpuComputersBusyNotice({ limit, again }: LimitProps) {
  return (
    <ExplanationBox
      what={computersInUse(limit, "GPU computer")}
      next="Try again once a teammate’s GPU computer is free."
      again={again}
    />
  );
}

function computersInUse(limit: number | undefined, kind: string): string {
  if (limit === 1) return `Your organization’s one ${kind} is in use.`;
  return `Your organization is using all ${limit === undefined ? "" : `${limit} `}of its ${kind}s.`;
}

export function NoGpuFreeNotice({ again }: { readonly again: AgainTarget }) {
  return (
    <ExplanationBox
      what="No GPU computer is free right now."
      next="Try again in a few minutes."
      again={again}
    />
  );
}

export function GpuFundsNotice(): ReactNode {
  return (
    <ExplanationBox
      what="A GPU computer needs enough credits for an hour to start."
      next="Buy credits, then send the task a message to try again."
      way={buyCreditsWay}
    />
  );
}

interface TaskFailureExplanationProps {
  readonly code: string;
  readonly again: AgainTarget;
}

/** Why the run itself failed. What a retry may mend offers just that. */
export function TaskFailureExplanation({ code, again }: TaskFailureExplanationProps) {
  const { asks } = useAskForCredits(code === "insufficient_funds");
  const { what, next, way } = describeRunStop(code, { task: true, here: false, ask: asks });
  const helpsAgain = isRetryableRunCode(code);
  return (
    <ExplanationBox
      state="failed"
      what={what}
      next={helpsAgain ? undefined : next}
      way={way}
      again={helpsAgain ? again : undefined}
    />
  );
}
