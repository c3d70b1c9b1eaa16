import { type ReactNode, useRef } from "react";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { formWordsOf, type Selection } from "../selection.ts";
import { FormPopover } from "./form-popover.tsx";
import { NoteTextForm } from "./note-text-form.tsx";

interface NoteFormProps {
  readonly selection: Selection;
  readonly seconds: number;
  readonly anchor: Element | null;
  readonly onSubmit: (text: string) => void;
  readonly onClose: () => void;
  /** Stands over the words. */
  readonly children?: ReactNode;
}

/** Asks what should change about whatever was pointed at. */
export function NoteForm({ selection, seconds, anchor, onSubmit, onClose, children }: NoteFormProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  const { name, placeholder } = formWordsOf(selection);
  return (
    <FormPopover
      label="Note"
      anchor={anchor}
      above={selection.kind === "sound"}
      field={field}
      onClose={onClose}
      head={
        <>
          <b className="truncate font-medium">{name}</b>
          <span className="shrink-0 text-fg-secondary tabular-nums">{formatNoteTime(seconds)}</span>
        </>
      }
    >
      {children}
      <NoteTextForm label="Note" placeholder={placeholder} rows={2} field={field} onSubmit={onSubmit} />
    </FormPopover>
  );
}
