import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface StatusTextProps {
  /** "needs" and "failed" stand out, any other tone is quiet. */
  readonly tone?: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A few words on how something is going, in one line. */
export function StatusText({ tone, className, children }: StatusTextProps) {
  const colour = tone === "needs" ? "text-fg" : tone === "failed" ? "text-danger" : "text-fg-secondary";
  return <output className={cn("min-w-0 truncate whitespace-nowrap", colour, className)}>{children}</output>;
}
