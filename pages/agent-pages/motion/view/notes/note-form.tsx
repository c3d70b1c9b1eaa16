import { type ReactNode, type RefObject, useRef } from "react";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { formWordsOf, type Selection } from "../selection.ts";
import { type FormPlace, FormPopover } from "./form-popover.tsx";
import { NoteTextForm } from "./note-text-form.tsx";

interface NoteFormProps {
  readonly selection: Selection;
  readonly seconds: number;
  readonly text: string;
  readonly isReturned: boolean;
  readonly place: FormPlace;
  readonly keeps: RefObject<Element | null> | undefined;
  readonly onText: (text: string) => void;
  readonly onSubmit: () => void;
  readonly onClose: (isGivenUp: boolean) => void;
  /** Stands over the words. */
  readonly children?: ReactNode;
}

/** Asks what should change about whatever was pointed at. */
export function NoteForm(props: NoteFormProps) {
  const { selection, seconds, text, isReturned, place, keeps, onText, onSubmit, onClose, children } = props;
  const field = useRef<HTMLTextAreaElement>(null);
  const { name, placeholder } = formWordsOf(selection);
  return (
    <FormPopover
      label="Note"
      place={place}
      isReturned={isReturned}
      above={selection.kind === "sound"}
      keeps={keeps}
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
      <NoteTextForm
        label="Note"
        placeholder={placeholder}
        rows={2}
        text={text}
        field={field}
        onText={onText}
        onSubmit={onSubmit}
      />
    </FormPopover>
  );
}
