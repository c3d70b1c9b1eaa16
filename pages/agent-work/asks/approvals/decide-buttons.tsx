import { RunBlockerAction } from "~/pages/agent-work/blockers/run-blocker-action.tsx";
import type { Way } from "~/pages/base/ways.ts";
import { Button } from "~/pages/ui/button.tsx";
import type { Decision } from "./use-decision.ts";

interface DecideButtonsProps {
  readonly deciding: Decision["deciding"];
  readonly deny?: string;
  readonly approve?: string;
  /** Something has to be done elsewhere, in place of a yes here. */
  readonly waits?: boolean;
  /** Where that is, if the app knows. */
  readonly way?: Way | undefined;
  /** It is too late for a yes. */
  readonly closed?: boolean;
  readonly onDecide: (approve: boolean) => void;
}

export function DecideButtons({
  deciding,
  deny = "Deny",
  approve = "Allow",
  way,
  waits = way !== undefined,
  closed = false,
  onDecide,
}: DecideButtonsProps) {
  const isBusy = deciding !== undefined;
  return (
    <div className="flex shrink-0 items-center gap-2">
      <Button
        variant="soft"
        size="sm"
        pending={deciding === "deny"}
        disabled={isBusy}
        onClick={() => onDecide(false)}
      >
        {deny}
      </Button>
      {way && <RunBlockerAction way={way} size="sm" />}
      {!waits && (
        <Button
          size="sm"
          pending={deciding === "approve"}
          disabled={isBusy || closed}
          onClick={() => onDecide(true)}
        >
          {approve}
        </Button>
      )}
    </div>
  );
}
