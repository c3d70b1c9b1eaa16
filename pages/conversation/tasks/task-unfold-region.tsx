import type { ReactNode } from "react";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { Fold } from "~/pages/ui/fold.tsx";

interface TaskUnfoldRegionProps {
  readonly open: boolean;
  readonly appear?: boolean;
  readonly children: ReactNode;
}

/** What unfolds under a task's line; there only while it is open or closing. */
export function TaskUnfoldRegion({ open, appear = false, children }: TaskUnfoldRegionProps) {
  const isPresent = useClosingValue(open ? "open" : undefined) !== undefined;
  return isPresent ? (
    <Fold shown={open} appear={appear}>
      {children}
    </Fold>
  ) : null;
}
