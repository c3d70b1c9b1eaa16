/*
 * Lets a person attach notes to words selected in a paged document or in Markdown, and finds those
 * words again in the text as it now reads. The viewers report what they have drawn, locatePassages
 * looks for the notes' passages in it, and the result drives the marks, headings and scrolling. A
 * new selection goes the other way: usePassageSelection reports it, makeQuoteAnchor turns it into
 * a passage, and useNotes takes it in.
 */
import { useId, useMemo, useState } from "react";
import { useColorScheme } from "~/pages/base/theme.ts";
import { officeDocKind } from "~/pages/repositories/document-kinds.ts";
import { type FoldedText, foldText } from "~/pages/viewers/find/normalised-text.ts";
import { type PassageMark, PassageMarks } from "~/pages/viewers/find/passage-marks.tsx";
import { makeQuoteAnchor } from "~/pages/viewers/find/quote-anchor.ts";
import type { TextMap } from "~/pages/viewers/find/text-map.ts";
import { PagedDocumentViewer } from "~/pages/viewers/pdf/paged-document-viewer.tsx";
import { PdfPage, type PdfShown } from "~/pages/viewers/pdf/pdf-page.tsx";
import { scrollToPdfPage } from "~/pages/viewers/pdf/scroll-to-page.ts";
import { usePdfTexts } from "~/pages/viewers/pdf/use-pdf-find.ts";
import { AnnotationDetail } from "./annotation-detail.tsx";
import { appearance } from "./appearance.ts";
import { type LocatedNote, locatePassages } from "./locate-passages.ts";
import { MarkdownDocumentView } from "./markdown-document-view.tsx";
import { type NoteDraft, notesPerFileLimit } from "./note-draft.ts";
import { NoteMarkButton, noteMarkSelector } from "./note-marks.tsx";
import { NotesDialog, type NotesDialogInputs } from "./notes-dialog.tsx";
import { NotesHint } from "./notes-hint.tsx";
import { PassageHeading } from "./passage-heading.tsx";
import type { PassageSelection } from "./selection-to-passage.ts";
import { useNotes } from "./use-notes.ts";
import { usePassageSelection } from "./use-passage-selection.ts";

interface DocumentNotesDialogProps extends NotesDialogInputs {
  readonly contentId: string;
}

const hintTexts = {
  full: "A document takes up to 20 notes",
  long: "Select up to about 300 words for one note",
  clipped: "A note's passage stays on one page",
  start: "Select text to leave a note",
} as const;

/** Notes on the words of a document. */
export function DocumentNotesDialog({ contentId, ...inputs }: DocumentNotesDialogProps) {
  const { src, name, size, annotations, onDone } = inputs;
  // The name alone decides between pages and Markdown, and the branches below follow this flag.
  const hasPages = officeDocKind(name) === "document";
  const [shown, setShown] = useState<PdfShown>();
  const [markdown, setMarkdown] = useState<TextMap>();
  const pdfTexts = usePdfTexts(shown);
  // Markdown counts as a single text at index 0, which matches the page 1 its marks are drawn for.
  // The memo keeps the array the same between renders, or the notes would be located again on each
  // one.
  const markdownTexts = useMemo(() => markdown && [foldText(markdown.text)], [markdown]);
  const texts = hasPages ? pdfTexts : markdownTexts;
  /** Of pages that something was selected on before all of them were read. */
  const [known, setKnown] = useState<ReadonlyMap<number, FoldedText>>(new Map());
  const locate = (notes: readonly NoteDraft[]) => locatePassages(notes, texts, known);

  // Getting back the very array that came in means nothing changed, so it is passed on as it is.
  // Otherwise notes in a paged document take the page where their words are now.
  const editing = useNotes(annotations, (notes) =>
    onDone(notes === annotations ? notes : locate(notes).map(hasPages ? withFoundPage : annotationOf)),
  );
  const { notes, opened, open, add } = editing;
  const located = useMemo(() => locatePassages(notes, texts, known), [notes, texts, known]);
  const isFull = notes.length >= notesPerFileLimit;
  // Undefined when the note's words weren't found.
  const foundOf = (note: NoteDraft) => located.find(({ annotation }) => annotation.id === note.id)?.found;

  const [trouble, setTrouble] = useState<"long" | "clipped">();
  const onTake = ({ page, text, start, end, clipped }: PassageSelection) => {
    // When the file is full there is no passage, and onTake ends without adding anything. A
    // passage that is too long also ends it, but sets the hint first; in both cases the selection
    // stays.
    const passage = isFull ? undefined : makeQuoteAnchor(text, start, end);
    if (passage === "long") setTrouble("long");
    if (!passage || passage === "long") return;
    // Until all pages are read, the text of this page is kept under its zero-based index, 3 for
    // page 4, so the new note can be looked up at once. The map is copied because React ignores a
    // state that is the same object.
    if (!texts) setKnown((all) => new Map(all).set(page - 1, foldText(text)));
    add(hasPages ? { passage, page } : { passage });
    document.getSelection()?.removeAllRanges();
    // A clipped selection has still been added as a note; the hint only explains why it is
    // shorter. Undefined clears an earlier hint.
    setTrouble(clipped ? "clipped" : undefined);
  };
  // State and not a ref, so that a render follows once the element exists and the selection hook
  // receives it.
  const [view, setView] = useState<HTMLElement | null>(null);
  const selecting = usePassageSelection(view, { onStart: () => setTrouble(undefined), onTake });

  const marks = useMemo(() => marksByPage(located, opened?.id, open), [located, opened?.id, open]);
  const helpId = useId();
  const isDark = useColorScheme() === "dark";
  // Gives false for a page without marks. Pages aren't treated as dark even in the dark scheme;
  // Markdown is.
  const marksOn = (text: TextMap, page: number) =>
    marks.has(page) && (
      <PassageMarks text={text} marks={marks.get(page)!} onActive={scrollNear} onDark={isDark && !hasPages} />
    );
  // Being full comes before trouble, and trouble before the opening hint, which needs an empty
  // list and no waiting selection. If none applies, a waiting selection gets its button instead.
  const hint = isFull ? "full" : (trouble ?? (notes.length === 0 && !selecting.isWaiting && "start"));
  return (
    <NotesDialog
      inputs={inputs}
      editing={editing}
      notes={located.map(annotationOf)}
      empty="Select the words a note is about, then say what should change there. A note can carry an image too."
      renderDetail={(note) => (
        <AnnotationDetail annotation={note} lost={texts !== undefined && !foundOf(note)} />
      )}
      renderHeading={(note) => (
        <PassageHeading note={note} found={foundOf(note)} texts={texts} hasPages={hasPages} />
      )}
      side={opened && foundOf(opened) ? "top" : "right"}
      onReveal={async (note) => {
        const found = foundOf(note);
        // Markdown notes end here, as only PdfPage sets shown. A mark that is already drawn needs
        // no scrolling to its page either.
        if (!found || !view || !shown || view.querySelector(noteMarkSelector(note.id))) return;
        scrollToPdfPage(shown, found.index + 1);
        // The mark may not be drawn until its page is. The wait gives up after 3 seconds, so a
        // mark that doesn't come can't hold up the reveal for good.
        await appearance(view, noteMarkSelector(note.id));
      }}
      hint={
        <NotesHint>
          {hint
            ? hintTexts[hint]
            : selecting.isWaiting && (
                <button
                  type="button"
                  // The selection must outlast the press.
                  onPointerDown={(event) => event.preventDefault()}
                  onClick={selecting.take}
                  className="pointer-events-auto font-medium"
                >
                  Add a note on the selection
                </button>
              )}
        </NotesHint>
      }
    >
      <output className="sr-only">{selecting.said}</output>
      <p id={helpId} hidden>
        The up and down arrows select a paragraph, and Enter adds a note on it.
      </p>
      <div
        ref={setView}
        // What the keys select stays clear of the hint.
        className="h-full [&_[role=document]]:scroll-pb-16 [&[data-selecting]_button]:pointer-events-none"
      >
        {hasPages ? (
          <PagedDocumentViewer
            url={src}
            name={name}
            size={BigInt(size)}
            describedBy={helpId}
            renderSheet={(page, document) => (
              <PdfPage page={page} document={document} onShown={setShown}>
                {(text) => marksOn(text, page)}
              </PdfPage>
            )}
          />
        ) : (
          <MarkdownDocumentView
            url={src!}
            name={name}
            contentId={contentId}
            describedBy={helpId}
            onDrawn={setMarkdown}
          >
            {markdown && marksOn(markdown, 1)}
          </MarkdownDocumentView>
        )}
      </div>
    </NotesDialog>
  );
}

/** The highlights of each page, from 1 on. */
function marksByPage(
  located: readonly LocatedNote[],
  openedId: string | undefined,
  onOpen: (id: string) => void,
): ReadonlyMap<number, readonly PassageMark[]> {
  const pages = new Map<number, PassageMark[]>();
  for (const [index, { annotation, found }] of located.entries()) {
    // A note that wasn't found still uses up its number: if the second of three is missing, the
    // badges read 1 and 3. This keeps them in step with the order of the list given to the dialog.
    if (!found) continue;
    const { start, end } = found;
    const { id } = annotation;
    const badge = <NoteMarkButton id={id} n={index + 1} size="md" onOpen={onOpen} />;
    const page = found.index + 1;
    pages.set(page, [...(pages.get(page) ?? []), { start, end, active: id === openedId, badge }]);
  }
  return pages;
}

function annotationOf({ annotation }: LocatedNote): NoteDraft {
  return annotation;
}

/** The words may have moved to another page since they were noted. */
function withFoundPage({ annotation, found }: LocatedNote): NoteDraft {
  // Words found at index 2 give page 3. A note whose words are gone keeps its old page, and the
  // original note isn't changed.
  return found ? { ...annotation, page: found.index + 1 } : annotation;
}

function scrollNear(element: HTMLElement): void {
  // With "nearest", a mark that is already in view stays where it is.
  element.scrollIntoView({ block: "nearest" });
}
