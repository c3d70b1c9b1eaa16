/*
 * Offers to ask an admin for credits, as a plain button or as a strip with an explanation. Both
 * draw their state from the credits object they are given and keep none themselves, so two that
 * share one object change together.
 */
import { Button } from "~/pages/ui/button.tsx";
import { FloatingPill, PillAction } from "~/pages/ui/floating-pill.tsx";
import { CheckIcon, ErrorIcon, iconSize } from "~/pages/ui/icons.tsx";
import type { CreditsAsk } from "./ask-for-credits.ts";
import { OutOfCreditsText } from "./out-of-credits-text.tsx";

interface AskAdminButtonProps {
  readonly credits: CreditsAsk;
  readonly size: "xs" | "sm";
}

export function AskAdminButton({ credits, size }: AskAdminButtonProps) {
  // Checked before anything else: once asked, the confirmation replaces the button, so there is
  // nothing left to press.
  if (credits.asked)
    return (
      <output className="flex h-7 items-center gap-1.5 text-xs font-medium text-fg-secondary">
        <CheckIcon aria-hidden size={iconSize.sm} />
        Admins asked
      </output>
    );
  return (
    <Button size={size} pending={credits.asking} onClick={() => void credits.ask()}>
      Ask an admin
    </Button>
  );
}

interface AskAdminStripProps {
  readonly credits: CreditsAsk;
  /**
   * Handed on to the ask call rather than called here, so that call decides when it runs.
   */
  readonly onAsked: () => void;
}

/** Over the composer, when a message couldn't go out for lack of credits. */
export function AskAdminStrip({ credits, onAsked }: AskAdminStripProps) {
  // Narrow screens get the short text, wider ones the full sentence.
  if (credits.asked)
    return (
      <FloatingPill className="gap-1.5">
        <CheckIcon aria-hidden size={iconSize.sm} />
        <span className="min-w-0 truncate max-md:hidden">
          Admins asked. You can send again once they add credits.
        </span>
        <span className="md:hidden">Admins asked</span>
      </FloatingPill>
    );
  // While the request runs, the action is disabled, which prevents a second press.
  return (
    <FloatingPill role="alert" className="gap-1.5">
      <ErrorIcon aria-hidden size={iconSize.sm} className="text-danger-fg" />
      <OutOfCreditsText />
      <PillAction disabled={credits.asking} onClick={() => void credits.ask(onAsked)}>
        {credits.asking ? "Ask an admin…" : "Ask an admin"}
      </PillAction>
    </FloatingPill>
  );
}
