import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface SideFoldProps {
  readonly shown: boolean;
  readonly children: ReactNode;
}

/** A part of a bar that closes sideways. Closed, it takes no room, no focus and no pointer. */
export function SideFold({ shown, children }: SideFoldProps) {
  return (
    <div
      inert={!shown}
      className={cn(
        "grid shrink-0 transition-[grid-template-columns,opacity] duration-base",
        shown ? "grid-cols-[1fr]" : "grid-cols-[0fr] opacity-0",
      )}
    >
      <div className="flex min-w-0 items-center overflow-hidden">{children}</div>
    </div>
  );
}
