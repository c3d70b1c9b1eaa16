/*
 * Draws the letters and numbers along the edges of a sheet, for just the columns and rows passed
 * in. Positions come from running offsets in pixels. Headers that the selection spans are marked,
 * as are those right after something hidden. No events are handled here: the edge for resizing
 * carries its column's number in data-resize.
 */
import { memo } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { columnName } from "./cell-names.ts";
import type { Rectangle } from "./cells.ts";
import { type Offsets, sizeAt } from "./offsets.ts";
import { headerHeightPx, headerWidthPx, rowHeightPx } from "./sheet-measures.ts";

interface SheetColumnHeadersProps {
  /** Which to draw. */
  readonly columns: readonly number[];
  /**
   * Entry i is where column i begins, in pixels. A hidden column has no width, so the next one
   * begins at the same place.
   */
  readonly offsets: Offsets;
  /** Where the first column of their pane begins. */
  readonly from: number;
  readonly rect: Rectangle;
}

const headerClass = "absolute flex items-center justify-center border-line-subtle text-fg-tertiary";
const selectedClass = "bg-fill-strong text-fg";

/** The letters over the columns. A column is resized by the edge behind its letters. */
export function SheetColumnHeaders(props: SheetColumnHeadersProps) {
  // Indexes count from 0, ARIA's from 1, and the row numbers take up the first column: column A
  // has aria-colindex 2.
  const { columns, offsets, from, rect } = props;
  if (columns.length === 0) return null;
  return (
    <div
      role="row"
      aria-rowindex={1}
      className="absolute top-0"
      style={{ left: headerWidthPx + from, height: headerHeightPx }}
    >
      {columns.map((column) => (
        <div
          key={column}
          role="columnheader"
          aria-colindex={column + 2}
          className={cn(
            headerClass,
            "h-full border-r border-b",
            isAfterHidden(offsets, column) && "border-l-3 border-l-line-strong",
            column >= rect.left && column <= rect.right && selectedClass,
          )}
          style={{ left: offsets[column]! - from, width: sizeAt(offsets, column) }}
        >
          {columnName(column)}
          <span data-resize={column} className="absolute inset-y-0 -right-1 z-1 w-2 cursor-col-resize" />
        </div>
      ))}
    </div>
  );
}

interface SheetRowHeadersProps {
  readonly rows: readonly number[];
  readonly offsets: Offsets;
  readonly rect: Rectangle;
}

/**
 * Breaks offsets and selection down to a number and two booleans per row, so that the memoized
 * header can skip rows for which nothing changed. Moving the selection from row 4 to row 5 draws
 * those two again.
 */
export function SheetRowHeaders({ rows, offsets, rect }: SheetRowHeadersProps) {
  return rows.map((row) => (
    <RowHeader
      key={row}
      row={row}
      top={headerHeightPx + offsets[row]!}
      isAfterGap={isAfterHidden(offsets, row)}
      isSelected={row >= rect.top && row <= rect.bottom}
    />
  ));
}

interface RowHeaderProps {
  readonly row: number;
  /**
   * Measured with the height of the column letters already added.
   */
  readonly top: number;
  /** Rows before it are hidden. */
  readonly isAfterGap: boolean;
  readonly isSelected: boolean;
}

const RowHeader = memo(function RowHeader({ row, top, isAfterGap, isSelected }: RowHeaderProps) {
  return (
    <div
      role="row"
      aria-rowindex={row + 2}
      className="absolute left-0"
      style={{ top, width: headerWidthPx, height: rowHeightPx }}
    >
      <div
        role="rowheader"
        className={cn(
          headerClass,
          "inset-0 border-r border-b",
          isAfterGap && "border-t-3 border-t-line-strong",
          isSelected && selectedClass,
        )}
      >
        {row + 1}
      </div>
    </div>
  );
});

/**
 * True for the first one shown after a gap. With rows 6 to 8 hidden, indexes 5 to 8 all begin at
 * 120 pixels: index 8, which is row 9, equals its predecessor and gets the thick line. Index 0 has
 * no predecessor.
 */
function isAfterHidden(offsets: Offsets, index: number): boolean {
  return index > 0 && offsets[index] === offsets[index - 1];
}
