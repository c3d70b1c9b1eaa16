import { cn } from "./class-names.ts";

type ThinkingDotsProps = { readonly label?: string; readonly className?: string };

export function ThinkingDots({ label, className }: ThinkingDotsProps) {
  const dots = (
    <span aria-hidden className={cn("inline-flex items-center gap-1 text-fg-tertiary", className)}>
      {["", "[animation-delay:150ms]", "[animation-delay:300ms]"].map((delay) => (
        <span key={delay} className={cn("size-1.5 animate-thinking rounded-full bg-current", delay)} />
      ))}
    </span>
  );
  if (label === undefined) return dots;
  return (
    <output className="inline-flex">
      {dots}
      <span className="sr-only">{label}</span>
    </output>
  );
}
