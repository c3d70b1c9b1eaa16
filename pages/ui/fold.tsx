import type { ReactNode } from "react";
import { cn } from "./class-names.ts";
import { useMountedFlag } from "./mounted-flag.ts";

interface FoldProps {
  readonly shown: boolean;
  /** Opens with a motion also when it first comes. */
  readonly appear?: boolean;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** A region that opens and closes. Closed, it takes no room, no focus and no pointer. */
export function Fold({ shown, appear = false, className, children }: FoldProps) {
  const isReady = useMountedFlag(!appear);
  const isOpen = shown && isReady;
  return (
    <div
      inert={!isOpen}
      className={cn(
        "work-fold grid transition-[grid-template-rows,opacity,margin-top] duration-base",
        isOpen ? "grid-rows-[1fr]" : "mt-0! grid-rows-[0fr] opacity-0",
        className,
      )}
    >
      <div className="min-h-0 overflow-hidden">{children}</div>
    </div>
  );
}
