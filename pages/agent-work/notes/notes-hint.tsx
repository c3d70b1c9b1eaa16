import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface NotesHintProps {
  /** The file has a bar at its foot, which stays free. */
  readonly overBar?: boolean;
  readonly children?: ReactNode;
}

/** Says over a file how notes are made on it, or why there can't be more. What comes while it stands there is read out. */
export function NotesHint({ overBar = false, children }: NotesHintProps) {
  return (
    <output>
      {children && (
        <span
          className={cn(
            "pointer-events-none absolute inset-x-4 z-2 mx-auto flex min-h-8 w-fit animate-fade items-center",
            "rounded-2xl bg-tooltip px-3.5 py-1.5 text-center text-sm text-white shadow-ui-on-media",
            overBar ? "bottom-14" : "bottom-4",
          )}
        >
          {children}
        </span>
      )}
    </output>
  );
}
