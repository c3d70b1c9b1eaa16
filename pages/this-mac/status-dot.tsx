/*
 * Draws a small coloured dot beside a label. Screen readers skip the dot, so the label has to tell
 * the state in words.
 */
import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface StatusDotProps {
  readonly on: boolean;
  readonly label: ReactNode;
}

/** Whether something runs, in a word. */
export function StatusDot({ on, label }: StatusDotProps) {
  return (
    <span className="inline-flex items-center gap-2">
      <span
        aria-hidden
        className={cn("size-2 shrink-0 rounded-full", on ? "bg-success" : "bg-fg-disabled")}
      />
      {label}
    </span>
  );
}
