import { useEffect, useEffectEvent } from "react";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { FloatingPill, PillAction } from "~/pages/ui/floating-pill.tsx";

interface UndoNoticeProps {
  readonly text: string;
  /** Something more important stands in its place. */
  readonly hidden?: boolean;
  readonly failed?: boolean;
  /** Doesn't go away by itself. */
  readonly stay?: boolean;
  readonly busy?: boolean;
  readonly onUndo: () => void;
  readonly onDismiss: () => void;
}

const shownMs = 6000;

/** Offers for a moment to take back what the person just did. */
export function UndoNotice({
  text,
  hidden = false,
  failed = false,
  stay = false,
  busy = false,
  onUndo,
  onDismiss,
}: UndoNoticeProps) {
  const dismiss = useEffectEvent(onDismiss);
  useEffect(() => {
    if (stay) return undefined;
    const timer = setTimeout(() => dismiss(), shownMs);
    return () => clearTimeout(timer);
  }, [stay]);
  if (hidden) return null;
  const action = (
    <PillAction disabled={busy} onClick={onUndo}>
      {busy ? "Undoing…" : "Undo"}
    </PillAction>
  );
  return failed ? (
    <ErrorNotice variant="notice" action={action}>
      {text}
    </ErrorNotice>
  ) : (
    <FloatingPill>
      {text}
      {action}
    </FloatingPill>
  );
}
