import type { ReactNode } from "react";

interface FittedBoxProps {
  /** The width for a height of 1. */
  readonly ratio: number;
  readonly hidden: boolean;
  readonly children: ReactNode;
}

/** A box of a picture's shape, as large as there is room. */
export function FittedBox({ ratio, hidden, children }: FittedBoxProps) {
  return (
    <div className="@container-size grid size-full place-items-center">
      <div
        style={{ aspectRatio: ratio, width: `min(100cqw, ${ratio} * 100cqh)` }}
        className={hidden ? "invisible relative" : "relative shadow-ui-card"}
      >
        {children}
      </div>
    </div>
  );
}
