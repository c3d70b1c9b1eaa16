import { type ComponentProps, type ReactNode, useMemo } from "react";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { Popover, PopoverContent } from "~/pages/ui/popover.tsx";
import type { NoteDraft } from "./note-draft.ts";
import { NoteEditor } from "./note-editor.tsx";
import type { NotesPlace } from "./note-image.tsx";
import { placeOfNoteMark } from "./note-marks.tsx";
import type { NotesEditing } from "./use-notes.ts";

interface NotePopoverProps extends NotesPlace {
  readonly editing: NotesEditing;
  readonly n: number;
  /** Where a note's mark is drawn right now. */
  readonly anchor: (id: string) => Element | null;
  readonly side?: ComponentProps<typeof PopoverContent>["side"];
  readonly renderHeading?: ((note: NoteDraft) => ReactNode) | undefined;
  readonly takesImage?: boolean;
}

const distancePx = 12;

/** The open note, beside what it is about. */
export function NotePopover(props: NotePopoverProps) {
  const { editing, n, anchor, side = "right", renderHeading, takesImage = true, ...place } = props;
  const { opened, isFresh, change, remove, close } = editing;
  const shown = useClosingValue(useMemo(() => opened && { note: opened, isFresh, n }, [opened, isFresh, n]));
  if (!shown) return null;
  const { note } = shown;
  return (
    <Popover
      key={note.id}
      open={opened !== undefined}
      onOpenChange={(next) => {
        if (!next) close();
      }}
    >
      <PopoverContent
        label={`Note ${shown.n}`}
        side={side}
        align="start"
        distance={distancePx}
        // A press outside the popover also does what it is for, such as "Done" or opening another note.
        passThrough
        // Looked up each time: when its page is drawn anew, the note's mark is another element.
        anchor={{ getBoundingClientRect: () => placeOf(anchor(note.id)) }}
        // The dialog around sees to the focus itself.
        finalFocus={false}
        className="w-80 p-3"
      >
        <NoteEditor
          {...place}
          annotation={note}
          fresh={shown.isFresh}
          heading={renderHeading?.(note)}
          onText={(text) => change(note.id, { text })}
          onImage={takesImage ? (image) => change(note.id, { image }) : undefined}
          onMove={(area) => change(note.id, { area })}
          onRemove={() => remove(note.id)}
          onSave={close}
        />
      </PopoverContent>
    </Popover>
  );
}

function placeOf(anchor: Element | null): DOMRect {
  return anchor ? placeOfNoteMark(anchor) : new DOMRect();
}
