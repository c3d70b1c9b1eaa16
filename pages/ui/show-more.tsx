import type { ReactNode } from "react";
import { cn } from "./class-names.ts";
import { ChevronRightIcon, iconSize } from "./icons.tsx";

interface ShowMoreProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  /** The id of the region it shows. */
  readonly controls?: string;
  readonly detail?: boolean;
  readonly className?: string;
  readonly children: ReactNode;
}

/** Opens more in place. */
export function ShowMore({
  open,
  onOpenChange,
  controls,
  detail = false,
  className,
  children,
}: ShowMoreProps) {
  return (
    <button
      type="button"
      aria-expanded={open}
      aria-controls={controls}
      onClick={() => onOpenChange(!open)}
      className={cn(
        "relative inline-flex h-7 items-center gap-1 whitespace-nowrap transition-colors select-none",
        "pointer-coarse:reach-2",
        detail
          ? "text-sm text-fg-tertiary over:text-fg-secondary"
          : "text-xs font-medium text-fg-secondary over:text-fg",
        className,
      )}
    >
      {children}
      <ChevronRightIcon
        size={iconSize.sm}
        aria-hidden
        className={cn("transition-[rotate]", open && "rotate-90")}
      />
    </button>
  );
}
