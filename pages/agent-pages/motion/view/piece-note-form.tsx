/*
 * Offers a field for a note on the whole piece. Its text lives in the store of drafts and not in
 * the component; the draft without a `pointing` is the one it edits.
 */
import { keepNoteDraft, useNoteDrafts } from "./notes/note-drafts.ts";
import { NoteTextForm } from "./notes/note-text-form.tsx";
import { newNoteId } from "./open-form.ts";
import type { PieceNotes } from "./use-piece-notes.ts";

interface PieceNoteFormProps {
  readonly notes: Pick<PieceNotes, "draftKey" | "add">;
  /** Where the piece is. */
  readonly secondsAt: () => number;
}

/** Takes what there is to say about the whole piece. */
export function PieceNoteForm({ notes: { draftKey, add }, secondsAt }: PieceNoteFormProps) {
  const written = useNoteDrafts(draftKey).find(({ pointing }) => !pointing);
  // Until a draft exists, each render makes another id; the first words typed store one with the
  // text.
  const { id, text } = written ?? { id: newNoteId(), text: "" };
  return (
    <NoteTextForm
      label="Note on the whole piece"
      placeholder="A note on the whole piece"
      rows={1}
      text={text}
      onText={(next) => keepNoteDraft(draftKey, { id, text: next })}
      onSubmit={() => add({ kind: "piece", t: secondsAt() }, { id, text })}
    />
  );
}
