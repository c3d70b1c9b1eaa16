/*
 * Lets a person leave notes on the cells of a spreadsheet. The query supplies the sheet names,
 * which set the order of the notes, both on screen and when they are handed back. useNotes holds
 * the edits: a pick in the viewer adds a note to them, and revealing a note leads back to its
 * cells through the viewer's handle.
 */
import { useQuery } from "@tanstack/react-query";
import { useCallback, useRef } from "react";
import { parseRange, rangeLabel } from "~/pages/viewers/sheet/cell-names.ts";
import { renditionQuery } from "~/pages/viewers/sheet/grid-rendition.ts";
import type { SheetGridHandle } from "~/pages/viewers/sheet/sheet-grid.tsx";
import { SpreadsheetViewer } from "~/pages/viewers/sheet/spreadsheet-viewer.tsx";
import { AnnotationDetail } from "./annotation-detail.tsx";
import { notesPerFileLimit } from "./note-draft.ts";
import { NoteMarkButton } from "./note-marks.tsx";
import { NotesDialog, type NotesDialogInputs } from "./notes-dialog.tsx";
import { NotesHint } from "./notes-hint.tsx";
import { inSheetOrder } from "./sheet-order.ts";
import { useNotes } from "./use-notes.ts";

/**
 * One shared list, so that the default for sheets stays the same object from render to render
 * while no data is there.
 */
const noSheets: readonly string[] = [];

export function SheetNotesDialog(inputs: NotesDialogInputs) {
  const { src, name, annotations, onDone } = inputs;
  const { data: sheets = noSheets } = useQuery({
    ...renditionQuery(src ?? "", name),
    enabled: src !== undefined,
    select: (rendition) => rendition.sheets.map((sheet) => sheet.name),
  });
  // useNotes returns the very list it was given when nothing has changed. That one passes through
  // unsorted, since inSheetOrder makes a new array and onDone could no longer tell it by identity.
  const editing = useNotes(annotations, (notes) =>
    onDone(notes === annotations ? notes : inSheetOrder(notes, sheets)),
  );
  // Badge numbers come from this order, so a note added on an earlier sheet moves up the numbers
  // of those after it.
  const notes = inSheetOrder(editing.notes, sheets);
  const isFull = notes.length >= notesPerFileLimit;
  const viewer = useRef<SheetGridHandle>(null);
  const grid = useRef<HTMLElement>(null);
  // Keeps its identity between renders, and puts the grid's element into the ref that the dialog
  // gets as its focus.
  const keepGrid = useCallback((element: HTMLElement | null) => {
    grid.current = element;
  }, []);
  return (
    <NotesDialog
      inputs={inputs}
      editing={editing}
      notes={notes}
      empty="Click a cell, or drag across a range of cells, then say what should change there. A note can carry an image too."
      renderDetail={(note) => <AnnotationDetail annotation={note} />}
      renderHeading={(note) => <AnnotationDetail annotation={note} />}
      onReveal={({ cells }) => {
        // A note without cells, or with a range that gives no rectangle, moves nothing.
        const rect = cells && parseRange(cells.range);
        if (rect) viewer.current?.show(cells.sheet, rect);
      }}
      focus={grid}
    >
      {src && (
        <SpreadsheetViewer
          ref={viewer}
          url={src}
          name={name}
          notes={notes.flatMap(({ id, cells }, index) => {
            // The index counts all notes, also those that drop out here for want of a rectangle,
            // so a badge's number stays its place in the sorted list.
            const rect = cells && parseRange(cells.range);
            const badge = <NoteMarkButton id={id} n={index + 1} size="md" onOpen={editing.open} />;
            return rect ? [{ sheet: cells.sheet, rect, badge }] : [];
          })}
          onPick={
            isFull ? undefined : (sheet, rect) => editing.add({ cells: { sheet, range: rangeLabel(rect) } })
          }
          onGrid={keepGrid}
          hint={
            <NotesHint overBar>
              {isFull
                ? "A spreadsheet takes up to 20 notes"
                : notes.length === 0 && "Click a cell to note it, or drag across a range"}
            </NotesHint>
          }
        />
      )}
    </NotesDialog>
  );
}
