import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface StatusTextProps {
  /** "needs" is for what waits for the person. */
  readonly tone?: "working" | "needs" | "failed";
  readonly className?: string;
  readonly children: ReactNode;
}

const tones = { working: "text-fg-secondary", needs: "text-fg", failed: "text-danger-fg" } as const;

/** How something stands, on one line. */
export function StatusText({ tone = "working", className, children }: StatusTextProps) {
  return (
    <span role="status" className={cn("min-w-0 truncate text-sm", tones[tone], className)}>
      {children}
    </span>
  );
}
