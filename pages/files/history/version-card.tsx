/*
 * Draws a saved version as one list item: name and meta on the left, the caller's actions to their
 * right, children below. It holds no state, so the caller decides what the actions do, and must
 * put the card inside a list.
 */
import type { ReactNode } from "react";
import { Chip } from "~/pages/ui/chip.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";

interface VersionCardProps {
  readonly name: string;
  /** It is what stands there now. */
  readonly current: boolean;
  readonly meta: string;
  readonly actions?: ReactNode;
  /** What is asked about it, below all of that. */
  readonly children?: ReactNode;
}

/** One saved version. */
export function VersionCard({ name, current, meta, actions, children }: VersionCardProps) {
  // The zero minimums on the grid column and the text block let a long name or meta shrink instead
  // of pushing the actions out.
  return (
    <li className="grid grid-cols-[minmax(0,1fr)] gap-3 rounded-xl bg-group p-3 text-sm">
      <div className="flex items-center gap-2">
        <div className="min-w-0 flex-1">
          <p className="flex min-w-0 items-center gap-2">
            <span title={name} className="min-w-0 text-row-title">
              <MiddleTruncatedName name={name} />
            </span>
            {current && <Chip variant="tag">Current</Chip>}
          </p>
          <p title={meta} className="truncate text-meta tabular-nums">
            {meta}
          </p>
        </div>
        {actions}
      </div>
      {children}
    </li>
  );
}
