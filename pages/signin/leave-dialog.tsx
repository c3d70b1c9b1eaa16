/*
 * Puts the words for losing unsaved changes into the shared confirm dialog, whose opening and
 * closing stay with the caller.
 */
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";

interface LeaveDialogProps {
  readonly open: boolean;
  /**
   * Called when the dialog asks to close; a request to open is ignored.
   */
  readonly onStay: () => void;
  readonly onLeave: () => void;
}

/** Asked before the app opens again in another organization. */
export function LeaveDialog({ open, onStay, onLeave }: LeaveDialogProps) {
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={(next) => !next && onStay()}
      title="Leave without saving?"
      description="Zumo opens again in the other organization, and your unsaved changes are lost."
      action="Leave"
      onConfirm={onLeave}
    />
  );
}
