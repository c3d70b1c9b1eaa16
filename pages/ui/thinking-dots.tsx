import { cn } from "./class-names.ts";
import { Spoken } from "./spoken.tsx";

interface ThinkingDotsProps {
  readonly label?: string;
  readonly className?: string;
}

export function ThinkingDots({ label, className }: ThinkingDotsProps) {
  return (
    <Spoken label={label}>
      <span aria-hidden className={cn("inline-flex items-center gap-1 text-fg-tertiary", className)}>
        {["", "[animation-delay:150ms]", "[animation-delay:300ms]"].map((delay) => (
          <span key={delay} className={cn("size-1.5 animate-thinking rounded-full bg-current", delay)} />
        ))}
      </span>
    </Spoken>
  );
}
