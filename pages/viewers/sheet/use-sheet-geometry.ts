/*
 * Works out where each row and column lies from the sheet and the way it is viewed. Whatever is
 * left out gets a size of 0 and keeps its index, so cell positions mean the same with or without
 * it. Rows and columns are memoized apart, so resizing a column doesn't search the rows again.
 */
import { useMemo } from "react";
import type { Cell } from "./cells.ts";
import { sheetColumnWidths } from "./column-widths.ts";
import type { GridGeometry } from "./grid-geometry.ts";
import { offsetsOf } from "./offsets.ts";
import { rowHeightPx } from "./sheet-measures.ts";
import type { ShownSheet } from "./shown-sheet.ts";

interface SheetView {
  readonly frozen: Cell;
  /** By column, for those that a person has resized. */
  readonly widths: ReadonlyMap<number, number> | undefined;
  readonly showsHidden: boolean;
  /** Leaves out all rows without a match, but for the frozen ones. */
  readonly onlyWith: RegExp | undefined;
}

/** Where the rows and columns of a sheet lie. */
export function useSheetGeometry(sheet: ShownSheet, view: SheetView): GridGeometry {
  const { frozen, widths, showsHidden, onlyWith } = view;
  const { rows, columns, cells, hiddenRows, hiddenColumns } = sheet;
  const columnOffsets = useMemo(() => {
    const measured = sheetColumnWidths(sheet);
    // Hiding wins over a width set by hand, and that over the measured one.
    return offsetsOf(columns, (column) =>
      !showsHidden && hiddenColumns.has(column) ? 0 : (widths?.get(column) ?? measured[column]!),
    );
  }, [sheet, columns, hiddenColumns, showsHidden, widths]);
  const rowOffsets = useMemo(() => {
    // A hidden row stays out even if it matches. Only the shown columns are tested, and a row
    // without cells has no match.
    const isLeftOut = (row: number) =>
      (!showsHidden && hiddenRows.has(row)) ||
      (onlyWith && row >= frozen.row && !cells[row]?.slice(0, columns).some((text) => onlyWith.test(text)));
    return offsetsOf(rows, (row) => (isLeftOut(row) ? 0 : rowHeightPx));
  }, [rows, columns, cells, hiddenRows, showsHidden, onlyWith, frozen.row]);
  return useMemo(() => ({ rowOffsets, columnOffsets, frozen }), [rowOffsets, columnOffsets, frozen]);
}
