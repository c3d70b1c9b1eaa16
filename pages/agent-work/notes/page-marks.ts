import { numberedNoteAreas } from "./note-area.ts";
import type { NoteDraft } from "./note-draft.ts";
import type { NoteMark } from "./note-marks.tsx";

/** The marks on one page of a document, or one slide of a deck, whose notes are in order. */
export function marksOnPage(
  notes: readonly NoteDraft[],
  page: number,
): { readonly marks: readonly NoteMark[]; readonly next: number } {
  return {
    marks: numberedNoteAreas(notes)
      .filter(({ note }) => note.page === page)
      .map(({ note: { id }, area, n }) => ({ id, area, n })),
    next: notes.filter((note) => (note.page ?? 0) <= page).length + 1,
  };
}
