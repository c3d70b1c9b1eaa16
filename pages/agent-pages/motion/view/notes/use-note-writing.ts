import {
  type MotionNote,
  type NoteWish,
  patchNotes,
  type StoredRecord,
  withRecord,
} from "../../data/notes-document.ts";
import type { MotionNotes } from "../../data/use-motion-notes.ts";
import { endPieceFailure, tellPieceFailure } from "../motion-toast.ts";
import { asPending } from "./use-apply-notes.ts";

/** Writes and withdraws notes in the person's name. */
export function useNoteWriting({ change }: MotionNotes, author: string) {
  const sign = (wish: NoteWish): MotionNote => ({
    id: crypto.randomUUID().slice(0, 8),
    by: author,
    at: new Date().toISOString(),
    status: "pending",
    ...wish,
  });
  const patch = (id: string, patched: (note: StoredRecord) => StoredRecord): void => {
    change((document) => patchNotes(document, (one) => (one["id"] === id ? patched(one) : one))).catch(
      (error: unknown) => tellPieceFailure(error),
    );
  };
  return {
    sign,
    /** `onLost` gets to know when the note couldn't be kept, so that its words aren't gone. */
    add: (wish: NoteWish, onLost?: () => void): void => {
      const note = sign(wish);
      change((document) => ({ ...document, notes: withRecord(document.notes, note) })).then(
        endPieceFailure,
        (error: unknown) => {
          tellPieceFailure(error, "Couldn’t keep the note");
          onLost?.();
        },
      );
    },
    remove: ({ id }: Pick<MotionNote, "id">) => patch(id, (note) => ({ ...note, status: "removed" })),
    retry: ({ id }: Pick<MotionNote, "id">) => patch(id, asPending),
  };
}
