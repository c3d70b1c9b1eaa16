import { cn } from "~/pages/ui/class-names.ts";

interface NoteNumberBadgeProps {
  readonly n: number;
  readonly size?: "md" | "lg";
}

/** The number by which a note and its mark find each other. */
export function NoteNumberBadge({ n, size = "md" }: NoteNumberBadgeProps) {
  return (
    <span
      className={cn(
        "grid shrink-0 place-items-center rounded-full bg-accent font-semibold text-white tabular-nums select-none",
        size === "lg" ? "size-7 text-sm" : "size-5 text-xs",
      )}
    >
      {n}
    </span>
  );
}
