import { PagedDocumentViewer } from "~/pages/viewers/pdf/paged-document-viewer.tsx";
import { PdfPage } from "~/pages/viewers/pdf/pdf-page.tsx";
import { AnnotationDetail } from "./annotation-detail.tsx";
import { MarkSurface } from "./mark-surface.tsx";
import { hasFramesLeft, inOrder, notesPerFileLimit } from "./note-draft.ts";
import { NotesDialog, type NotesDialogInputs } from "./notes-dialog.tsx";
import { NotesHint } from "./notes-hint.tsx";
import { marksOnPage } from "./page-marks.ts";
import { useNotes } from "./use-notes.ts";

export function PdfNotesDialog(inputs: NotesDialogInputs) {
  const { src, renew, name, size, annotations, otherFrames, onDone } = inputs;
  const editing = useNotes(annotations, onDone);
  const notes = inOrder(editing.notes);
  const isFull = notes.length >= notesPerFileLimit;
  const canAddPage = hasFramesLeft(notes, otherFrames);
  const hint = isFull
    ? "A PDF takes up to 20 notes"
    : canAddPage
      ? notes.length === 0 && "Click to pin a note, or drag to box an area"
      : "A message takes notes on up to 10 pages and frames";
  return (
    <NotesDialog
      inputs={inputs}
      editing={editing}
      notes={notes}
      empty="Click a page to pin a spot, or drag to box an area, then say what should change there. A note can carry an image too."
      renderDetail={(note) => <AnnotationDetail annotation={note} />}
      hint={<NotesHint>{hint}</NotesHint>}
    >
      <PagedDocumentViewer
        url={src}
        renew={renew}
        name={name}
        size={BigInt(size)}
        renderSheet={(page, document) => {
          const { marks, next } = marksOnPage(notes, page);
          return (
            <>
              {/* Its words are there to be read out, below what takes the marks. */}
              <div className="isolate">
                <PdfPage page={page} document={document} />
              </div>
              <MarkSurface
                surface={`page ${page}`}
                marks={marks}
                next={next}
                enabled={!isFull && (canAddPage || marks.length > 0)}
                onMark={(area) => editing.add({ area, page })}
                onOpen={editing.open}
              />
            </>
          );
        }}
      />
    </NotesDialog>
  );
}
