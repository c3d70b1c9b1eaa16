import { useState } from "react";
import { parseSheetRange } from "./cell-names.ts";
import { type Cell, clipToSheet, firstCell, type Rectangle } from "./cells.ts";
import type { ShownSheet } from "./shown-sheet.ts";

/** What is selected: everything between two cells. */
export interface SheetSelection {
  /** Where it began. */
  readonly anchor: Cell;
  readonly focus: Cell;
  /** To be scrolled into view. */
  readonly reveal?: Cell | undefined;
}

const atStart: SheetSelection = { anchor: firstCell, focus: firstCell, reveal: firstCell };

/** Which sheet of a workbook is shown, what is selected there, and the ways to get elsewhere. */
export function useWorkbookPlace(sheets: readonly ShownSheet[]) {
  const [index, setIndex] = useState(() => {
    const first = sheets.findIndex(({ hidden }) => !hidden);
    return Math.max(0, first);
  });
  const [selection, setSelection] = useState(atStart);
  const [showsHidden, setShowsHidden] = useState(false);

  const goTo = (sheet: number, rect: Rectangle) => {
    const start = { row: rect.top, column: rect.left };
    const { hiddenRows, hiddenColumns } = sheets[sheet]!;
    if (hiddenRows.has(start.row) || hiddenColumns.has(start.column)) setShowsHidden(true);
    setIndex(sheet);
    setSelection({ anchor: start, focus: { row: rect.bottom, column: rect.right }, reveal: start });
  };
  /** Answers whether a sheet has such a part. */
  const show = (sheet: number, rect: Rectangle): boolean => {
    const shown = sheets[sheet] && clipToSheet(rect, sheets[sheet]);
    if (shown) goTo(sheet, shown);
    return shown !== undefined;
  };
  return {
    index,
    selection,
    select: setSelection,
    showsHidden,
    setShowsHidden,
    openSheet: (next: number) => {
      setIndex(next);
      setSelection(atStart);
    },
    goToCell: ({ sheet, row, column }: Cell & { readonly sheet: number }) =>
      goTo(sheet, { top: row, left: column, bottom: row, right: column }),
    show,
    /** Reads what a person typed, such as "Costs!B2:C3". */
    showText: (text: string): boolean => {
      const found = parseSheetRange(text);
      if (!found) return false;
      const wanted = found.sheet?.toLowerCase();
      const sheet =
        wanted === undefined ? index : sheets.findIndex(({ name }) => name.toLowerCase() === wanted);
      return show(sheet, found.rect);
    },
  };
}
