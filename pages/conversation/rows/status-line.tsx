import { Link } from "@tanstack/react-router";
import { useEffect, useState } from "react";
import type { Way } from "~/pages/base/ways.ts";
import { HeldRollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { Fold } from "~/pages/ui/fold.tsx";

interface StatusLineProps {
  /** What the agent is doing; empty when there is nothing to tell. */
  readonly status: string;
  readonly live: boolean;
  /** A message of the person's is on its way. */
  readonly sent: boolean;
  /** Is read out, too. */
  readonly heard: boolean;
  /** Where the person can help it along. */
  readonly way?: Way | undefined;
}

const flickerMs = 250;

/** Tells at the end of a thread what goes on. */
export function StatusLine({ status, live, sent, heard, way }: StatusLineProps) {
  const [phase, setPhase] = useState<"new" | "said" | "quiet">(status ? "said" : "new");
  const [last, setLast] = useState(status);
  if (status && (phase === "new" || (phase === "quiet" && sent))) setPhase("said");
  if (!status && phase === "said") setPhase("quiet");
  // Between two steps there is no status for a moment. Words that come back that soon must not flicker.
  const isBack = phase === "quiet" && status !== "";
  useEffect(() => {
    if (!isBack) return undefined;
    const timer = setTimeout(() => setPhase("said"), flickerMs);
    return () => clearTimeout(timer);
  }, [isBack]);

  const words = phase === "said" ? status : "";
  // The last words stay while the line closes.
  if (words && words !== last) setLast(words);
  return (
    <Fold shown={words !== ""}>
      <div className="flex min-h-6 flex-wrap items-center gap-x-3 gap-y-1">
        <div role="status" className="min-w-0 text-base leading-6 text-fg-tertiary">
          <HeldRollingLabel text={words || last} live={live} heard={heard && words !== ""} />
        </div>
        {way && (
          <Link to={way.to} className={buttonVariants({ variant: "secondary", size: "xs" })}>
            {way.label}
          </Link>
        )}
      </div>
    </Fold>
  );
}
