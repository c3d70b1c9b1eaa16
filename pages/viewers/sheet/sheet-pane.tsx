/*
 * Draws one pane of a sheet: its rows as cells in the flow and over them, in this order, merged
 * ranges, the selection and the outlines of notes. What is laid over the cells gets its box from
 * one function, in pixels from the pane's corner. A range may reach across panes; each pane it
 * touches draws it whole and clips what lies outside. Rows are memoized, so the selection is
 * passed to them as plain numbers that stay equal while a row looks the same.
 */
import { memo, type ReactNode } from "react";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { type Cell, cellCount, overlap, type Rectangle } from "./cells.ts";
import { type Offsets, sizeAt } from "./offsets.ts";
import { headerWidthPx, rowHeightPx } from "./sheet-measures.ts";
import type { ShownSheet } from "./shown-sheet.ts";
import { looksNumeric } from "./shown-values.ts";

/** A part of the sheet that somebody wrote about. */
export interface SheetNote {
  readonly rect: Rectangle;
  readonly badge: ReactNode;
}

interface SheetPaneProps {
  readonly sheet: ShownSheet;
  /**
   * Where each row begins, with one entry more than there are rows: the entry after a row is its
   * end. The same goes for columns.
   */
  readonly rowOffsets: Offsets;
  readonly columnOffsets: Offsets;
  /** The selection. */
  readonly rect: Rectangle;
  /** The active cell, and the id it carries. */
  readonly focus: Cell;
  /**
   * Has to be the id that the grid names in aria-activedescendant, as the focus itself stays on
   * the grid.
   */
  readonly activeId: string;
  readonly pattern: RegExp | undefined;
  readonly notes: readonly SheetNote[] | undefined;
  /** The cells that belong to the pane. */
  readonly pane: Rectangle;
  /** Those of them to draw. */
  readonly rows: readonly number[];
  readonly columns: readonly number[];
  /** Where the pane begins, in pixels. */
  readonly top: number;
}

/**
 * In pixels from the pane's top left corner; left and top are negative for a range that begins
 * before the pane.
 */
interface Box {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** One of the up to four parts of a sheet, of which each scrolls in its own way. */
export function SheetPane(props: SheetPaneProps) {
  const { sheet, rowOffsets, columnOffsets, rect, focus, activeId, pattern, notes, pane, top } = props;
  const { rows, columns } = props;
  // A pane without cells, such as the frozen one when nothing is frozen, has its end before its
  // start. It must leave before its offsets are read.
  if (pane.bottom < pane.top || pane.right < pane.left) return null;
  const x = columnOffsets[pane.left]!;
  const y = rowOffsets[pane.top]!;
  // Gives the box of the whole range, not just of the part in the pane. For a pane that begins at
  // row index 3, 72 pixels down, a range over indexes 1 to 4 with 24 pixels each has top 24 - 72 =
  // -48 and height 96; clipping leaves the lower 48 pixels, and the pane above shows the rest.
  const boxOf = (part: Rectangle): Box | undefined => {
    if (!overlap(part, pane)) return undefined;
    const left = columnOffsets[part.left]! - x;
    const above = rowOffsets[part.top]! - y;
    const width = columnOffsets[part.right + 1]! - x - left;
    const height = rowOffsets[part.bottom + 1]! - y - above;
    // A range whose rows or columns are all hidden has no size. Its outline would otherwise remain
    // as a line.
    return width > 0 && height > 0 ? { left, top: above, width, height } : undefined;
  };
  // The range from the first to the last cell drawn. Its start also sets the padding that stands
  // in for the rows and columns before it. Without rows, bottom is -1 and so before top: a range
  // that holds nothing.
  const drawn = {
    top: rows[0] ?? 0,
    bottom: rows.at(-1) ?? -1,
    left: columns[0] ?? 0,
    right: columns.at(-1) ?? -1,
  };
  const selection = boxOf(rect);
  return (
    <div
      role="rowgroup"
      className="absolute overflow-clip"
      style={{
        left: headerWidthPx + x,
        top,
        width: columnOffsets[pane.right + 1]! - x,
        height: rowOffsets[pane.bottom + 1]! - y,
      }}
    >
      <div style={{ paddingTop: rowOffsets[drawn.top]! - y, paddingLeft: columnOffsets[drawn.left]! - x }}>
        {rows.map((row) => {
          // A row outside the selection gets -1 for both ends, which no column matches. When the
          // selection grows downwards, rows that were in it already get the same numbers and
          // aren't drawn again.
          const isSelected = row >= rect.top && row <= rect.bottom;
          return (
            <SheetRow
              key={row}
              row={row}
              texts={sheet.cells[row]}
              columns={columns}
              offsets={columnOffsets}
              selectedFrom={isSelected ? rect.left : -1}
              selectedTo={isSelected ? rect.right : -1}
              activeColumn={row === focus.row ? focus.column : -1}
              activeId={activeId}
              pattern={pattern}
            />
          );
        })}
      </div>
      {sheet.merges.map((merge) => {
        // Checked against the drawn cells first, so that merged ranges far out of view cost no
        // elements. The box covers the single cells below it, which stay there for screen readers.
        const box = overlap(merge, drawn) ? boxOf(merge) : undefined;
        if (!box) return null;
        const text = sheet.cells[merge.top]?.[merge.left] ?? "";
        return (
          <div
            key={`${merge.top} ${merge.left}`}
            aria-hidden
            className="absolute border-r border-b border-line-subtle bg-canvas"
            style={box}
          >
            <span
              dir="auto"
              className={cn(
                "flex size-full items-center px-2",
                looksNumeric(text) && "justify-end",
                isMatch(pattern, text) && "bg-warning-tint",
              )}
            >
              <span className="truncate">{text.slice(0, drawingLimits.sheet.cell)}</span>
            </span>
          </div>
        );
      })}
      {selection && (
        <div
          data-selection
          className={cn(
            "pointer-events-none absolute outline-2 -outline-offset-2 outline-fg-tertiary group-focus/grid:outline-fg",
            cellCount(rect) > 1 && "bg-state-selected",
          )}
          style={selection}
        />
      )}
      {notes?.map((note) => {
        // The outline appears in every pane that the note touches, the badge just in the one that
        // holds its top right corner. With three rows frozen, a note on rows 2 to 6 is outlined in
        // two panes but has its badge in the upper one.
        const box = boxOf(note.rect);
        return (
          box && (
            <div
              key={`${note.rect.top} ${note.rect.left} ${note.rect.bottom} ${note.rect.right}`}
              className="pointer-events-none absolute outline-2 -outline-offset-2 outline-accent"
              style={box}
            >
              {note.rect.top >= pane.top && note.rect.right <= pane.right && (
                // Centred on the corner of the range, but inside it where the pane ends.
                <span
                  className={cn(
                    "absolute top-0 right-0",
                    note.rect.top > pane.top && "-translate-y-1/2",
                    note.rect.right < pane.right && "translate-x-1/2",
                  )}
                >
                  {note.badge}
                </span>
              )}
            </div>
          )
        );
      })}
    </div>
  );
}

interface SheetRowProps {
  readonly row: number;
  /**
   * Undefined for a row beyond the stored ones; its cells are drawn empty.
   */
  readonly texts: readonly string[] | undefined;
  readonly columns: readonly number[];
  readonly offsets: Offsets;
  /** -1 in a row without any. */
  readonly selectedFrom: number;
  readonly selectedTo: number;
  /**
   * The active cell's column, or -1 in the other rows, so that one cell at most carries the id.
   */
  readonly activeColumn: number;
  readonly activeId: string;
  readonly pattern: RegExp | undefined;
}

/** Drawn again only when something in this very row has changed: scrolling and selecting pass thousands. */
const SheetRow = memo(function SheetRow(props: SheetRowProps) {
  // The memo compares by identity: columns, offsets, texts and pattern have to remain the same
  // objects while scrolling, or all rows are drawn again.
  const { row, texts, columns, offsets, selectedFrom, selectedTo, activeColumn, activeId, pattern } = props;
  return (
    <div role="row" aria-rowindex={row + 2} className="flex contain-strict" style={{ height: rowHeightPx }}>
      {columns.map((column) => {
        const text = texts?.[column] ?? "";
        return (
          <div
            key={column}
            role="gridcell"
            aria-colindex={column + 2}
            aria-selected={column >= selectedFrom && column <= selectedTo}
            id={column === activeColumn ? activeId : undefined}
            className={cellLook(looksNumeric(text), isMatch(pattern, text))}
            style={{ width: sizeAt(offsets, column) }}
          >
            {text.slice(0, drawingLimits.sheet.cell)}
          </div>
        );
      })}
    </div>
  );
});

/** In the flow and clipped, not positioned: a thousand layers of their own would take long to paint. */
const cellClass =
  "shrink-0 overflow-clip border-r border-b border-line-subtle px-2 leading-6 text-ellipsis whitespace-pre [unicode-bidi:plaintext]";

function cellLook(isNumeric: boolean, isFound: boolean): string {
  return `${cellClass}${isNumeric ? " text-right" : ""}${isFound ? " bg-warning-tint" : ""}`;
}

/**
 * Tests the whole text, so a match beyond the part that is drawn still tints its cell. Empty cells
 * don't count, even for a pattern that matches nothing at all. The pattern must not have the g
 * flag: test() would then start in one cell where it stopped in the last.
 */
function isMatch(pattern: RegExp | undefined, text: string): boolean {
  return pattern !== undefined && text !== "" && pattern.test(text);
}
