import { cn } from "./class-names.ts";

/** Something is going on here. */
export function PulsingDot({ className }: { readonly className?: string }) {
  return (
    <span
      aria-hidden
      className={cn("size-1.5 shrink-0 animate-thinking rounded-full bg-accent", className)}
    />
  );
}
