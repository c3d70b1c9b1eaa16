import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ResetIcon } from "~/pages/ui/icons.tsx";
import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";

interface NoteEditingBarProps {
  readonly name: string;
  readonly editing: {
    readonly notes: readonly unknown[];
    /** Takes away the note that was added last. */
    readonly undo: () => void;
    readonly done: () => void;
  };
}

/** Stands over a file while notes are made on it. */
export function NoteEditingBar({ name, editing: { notes, undo, done } }: NoteEditingBarProps) {
  return (
    <PanelBar title={name}>
      <IconButton label="Undo last note" disabled={notes.length === 0} onClick={undo}>
        <ResetIcon />
      </IconButton>
      <Button size="xs" onClick={done}>
        Done
      </Button>
    </PanelBar>
  );
}
