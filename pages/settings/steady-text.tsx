import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface SteadyTextProps {
  readonly texts: readonly ReactNode[];
  /** The position of the one that shows. */
  readonly current: number;
}

/** One of several texts, in the room that the largest of them needs. */
export function SteadyText({ texts, current }: SteadyTextProps) {
  return (
    <span className="grid">
      {texts.map((text, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- the texts stay in their order
        <span key={index} className={cn("col-start-1 row-start-1", index !== current && "invisible")}>
          {text}
        </span>
      ))}
    </span>
  );
}
