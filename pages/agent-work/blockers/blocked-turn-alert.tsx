/*
 * Shows a stopped reply as an alert: describeRunStop supplies the words, and its way, if there is
 * one, becomes a button below them.
 */
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
import { useAskForCredits } from "./ask-for-credits.ts";
import { RunBlockerAction } from "./run-blocker-action.tsx";
import { describeRunStop } from "./run-stop.ts";

interface BlockedTurnAlertProps {
  readonly code: string;
  /** The agent's. */
  readonly name: string;
}

/** Tells why a reply stopped short, and what helps. */
export function BlockedTurnAlert({ code, name }: BlockedTurnAlertProps) {
  // For other codes the hook is switched off and asks stays false, so the check for credits
  // affects the wording of "insufficient_funds" alone.
  const { asks } = useAskForCredits(code === "insufficient_funds");
  const { what, next, way } = describeRunStop(code, { name, ask: asks });
  return (
    <div role="alert" aria-label={what} className="flex gap-2 text-base">
      <StateGlyph state="failed" label={false} className="mt-0.5" />
      <div className="min-w-0">
        <p className="font-medium">{what}</p>
        <p className="text-fg-secondary">{next}</p>
        {way && (
          <div className="mt-3">
            <RunBlockerAction way={way} />
          </div>
        )}
      </div>
    </div>
  );
}
