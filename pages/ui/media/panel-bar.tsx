import type { ReactNode } from "react";
import { cn } from "../class-names.ts";
import { MiddleTruncatedName } from "../middle-truncated-name.tsx";

interface PanelHeaderProps {
  readonly className?: string;
  readonly children: ReactNode;
}

/** The thin row at the head of a panel. */
export function PanelHeader({ className, children }: PanelHeaderProps) {
  return (
    <div
      className={cn(
        "flex h-(--bar-height) shrink-0 items-center gap-0.5 border-b border-line-subtle px-2",
        className,
      )}
    >
      {children}
    </div>
  );
}

interface PanelBarProps {
  /** A file's name. */
  readonly title: string;
  /** Stands before the name. */
  readonly lead?: ReactNode;
  readonly children: ReactNode;
}

/** The head of a panel that shows one file. */
export function PanelBar({ title, lead, children }: PanelBarProps) {
  return (
    <PanelHeader>
      {lead}
      <h2 title={title} className="min-w-0 flex-1 px-2 text-row-title">
        <MiddleTruncatedName name={title} />
      </h2>
      {children}
    </PanelHeader>
  );
}
