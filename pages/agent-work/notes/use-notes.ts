import { useCallback, useState } from "react";
import { releaseLocalPicture } from "~/pages/files/pictures/local-pictures.ts";
import { hasContent, type NoteDraft, type NotePlace } from "./note-draft.ts";
import type { NoteImage } from "./note-images.ts";

export interface NotesEditing {
  /** In the order they were added. */
  readonly notes: readonly NoteDraft[];
  /** The note that is written right now. */
  readonly opened: NoteDraft | undefined;
  /** That note has just been added. */
  readonly isFresh: boolean;
  readonly open: (id: string) => void;
  readonly add: (place: NotePlace, text?: string) => void;
  readonly change: (id: string, fields: Partial<Pick<NoteDraft, "text" | "image" | "area">>) => void;
  readonly remove: (id: string) => void;
  /** Ends the writing. A new note that says nothing goes. */
  readonly close: () => void;
  readonly undo: () => void;
  /** Hands the notes back: the very list that was given when nothing has changed. */
  readonly done: () => void;
}

/** The notes of one file while a person works on them. */
export function useNotes(
  given: readonly NoteDraft[],
  onDone: (notes: readonly NoteDraft[]) => void,
): NotesEditing {
  const [initial] = useState(given);
  const [notes, setNotes] = useState(given);
  const [place, setPlace] = useState<{ readonly id: string; readonly isFresh: boolean }>();
  const opened = notes.find(({ id }) => id === place?.id);
  const isFresh = opened !== undefined && place?.isFresh === true;

  const open = useCallback((id: string) => setPlace({ id, isFresh: false }), []);
  const release = (image: NoteImage | undefined): void => {
    const picture = image?.picture;
    // Pictures that came with the given notes belong to whoever gave them.
    if (picture && !initial.some((note) => note.image?.picture === picture)) releaseLocalPicture(picture);
  };
  const remove = (id: string): void => {
    release(notes.find((note) => note.id === id)?.image);
    setNotes((all) => all.filter((note) => note.id !== id));
    setPlace((before) => (before?.id === id ? undefined : before));
  };
  return {
    notes,
    opened,
    isFresh,
    open,
    add: (at, text = "") => {
      const id = crypto.randomUUID();
      setNotes((all) => [...all, { ...at, id, text }]);
      if (text === "") setPlace({ id, isFresh: true });
    },
    change: (id, fields) => {
      const before = notes.find((note) => note.id === id);
      if ("image" in fields && before?.image !== fields.image) release(before?.image);
      setNotes((all) => all.map((note) => (note.id === id ? { ...note, ...fields } : note)));
    },
    remove,
    close: () => {
      if (isFresh && !hasContent(opened)) remove(opened.id);
      else setPlace(undefined);
    },
    undo: () => {
      const last = notes.at(-1);
      if (last) remove(last.id);
    },
    done: () => {
      const kept = notes.filter(hasContent);
      const isSame = kept.length === initial.length && kept.every((note, index) => note === initial[index]);
      onDone(isSame ? initial : kept);
    },
  };
}
