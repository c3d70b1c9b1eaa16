import { errorMessage, errorMessageOr } from "~/pages/api/errors.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { type MotionNote, type NoteWish, withRecord } from "../../data/notes-document.ts";
import type { MotionNotes } from "../../data/use-motion-notes.ts";
import { motionToast } from "../motion-toast.ts";
import { asPending, patchNotes } from "./use-apply-notes.ts";

/** Writes and withdraws notes in the person's name. */
export function useNoteWriting({ change }: MotionNotes, author: string) {
  const tellFailure = (words: string) => (error: unknown) => {
    toast.error(`${words}${errorMessageOr(error, errorMessage(error))}`, motionToast);
  };
  const sign = (wish: NoteWish): MotionNote => ({
    id: crypto.randomUUID().slice(0, 8),
    by: author,
    at: new Date().toISOString(),
    status: "pending",
    ...wish,
  });
  const patch = (id: string, patched: (note: MotionNote) => MotionNote): void => {
    change((document) => patchNotes(document, (one) => (one.id === id ? patched(one) : one))).catch(
      tellFailure(""),
    );
  };
  return {
    sign,
    add: (wish: NoteWish): void => {
      const note = sign(wish);
      change((document) => ({ ...document, notes: withRecord(document.notes, note) })).catch(
        tellFailure("Couldn’t keep the note: "),
      );
    },
    remove: ({ id }: Pick<MotionNote, "id">) => patch(id, (note) => ({ ...note, status: "removed" })),
    retry: ({ id }: Pick<MotionNote, "id">) => patch(id, asPending),
  };
}
