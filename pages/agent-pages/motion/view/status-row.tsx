import type { ReactNode } from "react";
import { Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";

interface StatusRowProps {
  readonly title: ReactNode;
  readonly detail?: ReactNode;
  /** Something is under way. */
  readonly busy?: boolean;
  readonly alert?: boolean;
  /** Makes it a small window with a question. */
  readonly dialog?: string;
  /** What can be done about it. */
  readonly children?: ReactNode;
  /** Runs along the lower edge. */
  readonly progress?: ReactNode;
}

/** The one row under a piece that tells what happens to it. */
export function StatusRow({ title, detail, busy, alert, dialog, children, progress }: StatusRowProps) {
  return (
    <div
      role={dialog ? "dialog" : alert ? "alert" : "status"}
      aria-label={dialog}
      className="relative flex min-h-14 shrink-0 animate-fade flex-wrap items-center gap-x-3 gap-y-2 border-t border-line-subtle px-4 py-2"
    >
      {busy && <Spinner />}
      <div className="min-w-40 flex-1">
        <p className={cn("truncate text-row-title", alert && "text-danger-fg")}>{title}</p>
        {detail && <p className="text-meta wrap-anywhere">{detail}</p>}
      </div>
      {children && <div className="flex shrink-0 items-center gap-1">{children}</div>}
      {progress && <div className="absolute inset-x-0 bottom-0">{progress}</div>}
    </div>
  );
}
