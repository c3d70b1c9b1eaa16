import type { ReactNode } from "react";
import { Spinner } from "./button.tsx";
import { CloseButton } from "./icon-button.tsx";

interface NoticeProps {
  readonly pending?: boolean;
  /** Its words change with every step, which nobody wants to hear. */
  readonly quiet?: boolean;
  readonly dismissLabel?: string;
  readonly onDismiss?: (() => void) | undefined;
  /** What can be done about it. */
  readonly actions?: ReactNode;
  readonly children?: ReactNode;
}

/**
 * A strip that tells of something under way, or just finished. It stands there before it has words, as only what comes
 * into it is read out.
 */
export function Notice({
  pending = false,
  quiet = false,
  dismissLabel = "Dismiss",
  onDismiss,
  actions,
  children,
}: NoticeProps) {
  return (
    <output aria-live={quiet ? "off" : undefined} className="block empty:sr-only">
      {children && (
        <div className="flex min-h-11 items-center gap-2 border-b border-line-subtle px-4 py-2 text-xs text-fg-secondary">
          {pending && <Spinner />}
          <span className="min-w-0 flex-1 wrap-anywhere">{children}</span>
          {actions}
          {onDismiss && !pending && (
            <CloseButton size="xs" label={dismissLabel} className="-me-1.5" onClick={onDismiss} />
          )}
        </div>
      )}
    </output>
  );
}
