import type { ReactNode } from "react";
import { Spinner } from "./button.tsx";
import { CloseButton } from "./icon-button.tsx";

interface NoticeProps {
  readonly pending?: boolean;
  readonly dismissLabel?: string;
  readonly onDismiss?: (() => void) | undefined;
  /** What can be done about it. */
  readonly actions?: ReactNode;
  readonly children: ReactNode;
}

/** A strip that tells of something under way, or just finished. */
export function Notice({
  pending = false,
  dismissLabel = "Dismiss",
  onDismiss,
  actions,
  children,
}: NoticeProps) {
  return (
    <output className="flex min-h-11 w-full items-center gap-2 border-b border-line-subtle px-4 py-2 text-xs text-fg-secondary">
      {pending && <Spinner />}
      <span className="min-w-0 flex-1 wrap-anywhere">{children}</span>
      {actions}
      {onDismiss && !pending && (
        <CloseButton size="xs" label={dismissLabel} className="-me-1.5" onClick={onDismiss} />
      )}
    </output>
  );
}
