import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";

interface DiscardQuestionProps {
  /** Of what holds the changes; nothing while nothing is asked. */
  readonly label: string | undefined;
  /** What would take them along. */
  readonly by?: string | undefined;
  readonly onKeep: () => void;
  readonly onDiscard: () => void;
}

/** Asked before something takes along what the person has typed. */
export function DiscardQuestion({ label, by, onKeep, onDiscard }: DiscardQuestionProps) {
  // What it says stays while it fades.
  const shown = useClosingValue(label);
  const way = useClosingValue(by) ?? "Closing this tab";
  return (
    <ConfirmDialog
      open={label !== undefined}
      onOpenChange={(next) => !next && onKeep()}
      title={`Discard your changes to ${shown}?`}
      description={`${way} discards what you haven’t saved.`}
      action="Discard"
      cancel="Keep editing"
      onConfirm={onDiscard}
    />
  );
}
