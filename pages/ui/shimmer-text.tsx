import { cn } from "./class-names.ts";

interface ShimmerTextProps {
  readonly children: string;
  readonly title?: string | undefined;
  readonly className?: string | undefined;
}

/**
 * Words over which a light passes while something is under way. It is a window onto the same words in another colour: only
 * the window moves, so nothing is drawn anew.
 */
export function ShimmerText({ children, className, ...rest }: ShimmerTextProps) {
  return (
    <span className={cn("shimmer-text", className)} {...rest}>
      {children}
      <span aria-hidden data-text={children} />
    </span>
  );
}
