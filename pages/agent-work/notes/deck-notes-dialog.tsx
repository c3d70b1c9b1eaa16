/*
 * Sets a slide viewer inside the notes dialog, so that spots and areas on slides can be given
 * notes. useNotes owns the notes being edited, and one ordered copy of them feeds the list, the
 * marks and the counts per slide. The slide in view is kept here, which lets a note in the list
 * turn the deck to its slide and gives a new mark the slide it was made on.
 */
import { useRef, useState } from "react";
import { type DeckView, SlideDeckViewer } from "~/pages/viewers/deck/slide-deck-viewer.tsx";
import type { DeckSource } from "~/pages/viewers/deck/use-speaker-notes.ts";
import { AnnotationDetail } from "./annotation-detail.tsx";
import { MarkSurface } from "./mark-surface.tsx";
import { hasFramesLeft, inOrder, type NoteDraft, notesPerFileLimit } from "./note-draft.ts";
import { NotesDialog, type NotesDialogInputs } from "./notes-dialog.tsx";
import { NotesHint } from "./notes-hint.tsx";
import { marksOnPage } from "./page-marks.ts";
import { useNotes } from "./use-notes.ts";

interface DeckNotesDialogProps extends NotesDialogInputs {
  /** The presentation itself, which alone holds the speaker notes. */
  readonly original: DeckSource | undefined;
}

export function DeckNotesDialog({ original, ...inputs }: DeckNotesDialogProps) {
  const { src, name, size, annotations, otherFrames, onDone } = inputs;
  const editing = useNotes(annotations, onDone);
  const notes = inOrder(editing.notes);
  // Starts at the slide of the first note in order, or at slide 1 without notes. As an initial
  // value, it doesn't follow notes added later.
  const [view, setView] = useState<DeckView>({ slide: notes[0]?.page ?? 1, grid: false });
  const content = useRef<HTMLDivElement>(null);
  const isFull = notes.length >= notesPerFileLimit;
  const isNoted = notes.some(({ page }) => page === view.slide);
  // A slide that already has a note takes up no further frame. With the frames used up, slide 4
  // can get a second note if it has one, while slide 5 without notes can't get its first.
  const canAdd = !isFull && (isNoted || hasFramesLeft(notes, otherFrames));
  const hint = isFull
    ? "A deck takes up to 20 notes"
    : canAdd
      ? notes.length === 0 && "Click to pin a note, or drag to box an area"
      : "This slide can't take a note: a message's notes go on up to 10 slides, pages and frames, since the agent reads each one as a picture";
  return (
    <NotesDialog
      inputs={inputs}
      editing={editing}
      notes={notes}
      empty="Click a slide to pin a spot, or drag to box an area, then say what should change there. A note can carry an image too."
      renderDetail={(note) => <AnnotationDetail annotation={note} unit="slide" />}
      content={content}
      onReveal={({ page = 1 }) => setView({ slide: page, grid: false })}
    >
      {src && (
        <SlideDeckViewer
          url={src}
          name={name}
          size={BigInt(size)}
          original={original}
          keys={content}
          view={view}
          onView={(next) => {
            // Keeps an open note from staying up over another slide or the grid. Revealing a note
            // sets the view directly and so doesn't close it.
            editing.close();
            setView(next);
          }}
          noted={countBySlide(notes)}
          renderSheet={(slide) => {
            const { marks, next } = marksOnPage(notes, slide);
            return (
              <>
                <MarkSurface
                  surface={`slide ${slide}`}
                  marks={marks}
                  next={next}
                  enabled={canAdd}
                  onMark={(area) => editing.add({ area, page: slide })}
                  onOpen={editing.open}
                />
                <NotesHint>{hint}</NotesHint>
              </>
            );
          }}
        />
      )}
    </NotesDialog>
  );
}

function countBySlide(notes: readonly NoteDraft[]): ReadonlyMap<number, number> {
  const counts = new Map<number, number>();
  // Notes on slides 2, 2 and 5 give 2 for slide 2 and 1 for slide 5. Slides without notes have no
  // entry.
  for (const { page = 1 } of notes) counts.set(page, (counts.get(page) ?? 0) + 1);
  return counts;
}
