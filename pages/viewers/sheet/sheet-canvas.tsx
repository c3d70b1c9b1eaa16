/*
 * Stacks four layers in one box as large as the whole sheet, which gives the grid its full scroll
 * range although only some of the cells are drawn. The lowest layer holds the cells that scroll
 * both ways. Above it lie a strip stuck to the top with the column headers and frozen rows, one
 * stuck to the left with the row headers and frozen columns, and a corner with what is frozen both
 * ways. The frozen cell splits rows and columns between the layers, and the offsets place them.
 */
import { useMemo } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import type { Cell, Rectangle } from "./cells.ts";
import type { GridGeometry } from "./grid-geometry.ts";
import { visibleIndexes } from "./offsets.ts";
import { SheetColumnHeaders, SheetRowHeaders } from "./sheet-headers.tsx";
import { headerHeightPx, headerWidthPx } from "./sheet-measures.ts";
import { type SheetNote, SheetPane } from "./sheet-pane.tsx";
import type { ShownSheet } from "./shown-sheet.ts";
import { useSheetWindow } from "./use-sheet-window.ts";

interface SheetCanvasProps {
  /** The element that scrolls the sheet. */
  readonly grid: HTMLElement | null;
  readonly sheet: ShownSheet;
  /**
   * The offsets must have an entry for the frozen row and column, since the sizes of the strips
   * are read there.
   */
  readonly geometry: GridGeometry;
  readonly rect: Rectangle;
  readonly active: Cell;
  readonly activeId: string;
  readonly pattern: RegExp | undefined;
  readonly notes: readonly SheetNote[] | undefined;
  /**
   * Called by the button in the corner, where the two headers meet.
   */
  readonly onSelectAll: () => void;
}

/**
 * The background hides the cells that scroll beneath a strip. With box-content the border is added
 * outside the given size, so the line along frozen cells takes no room from them.
 */
const layerClass = "sticky z-1 box-content self-start justify-self-start bg-canvas";

/** Draws what can be seen of a sheet: up to four panes that scroll together, with letters and numbers at the edge. */
export function SheetCanvas(props: SheetCanvasProps) {
  const { grid, sheet, geometry, rect, active, activeId, pattern, notes, onSelectAll } = props;
  const { rowOffsets, columnOffsets, frozen } = geometry;
  // What is drawn follows the scroll position, so it may or may not include frozen rows and
  // columns.
  const drawn = useSheetWindow(grid, rowOffsets, columnOffsets);
  // Frozen rows have their own panes; left in here, they would be drawn twice near the top of the
  // sheet.
  const rows = drawn.rows.filter((row) => row >= frozen.row);
  // Frozen rows are drawn at any scroll position, so they come from the offsets and not from the
  // window. With nothing frozen the run is 0 to -1, which gives an empty list.
  const frozenRows = visibleIndexes(rowOffsets, [0, frozen.row - 1]);
  // Memoized, since a new list would draw every row again.
  const columns = useMemo(
    () => drawn.columns.filter((column) => column >= frozen.column),
    [drawn.columns, frozen.column],
  );
  // Kept between renders for the same reason as the columns above: the list goes to two panes and
  // to the headers.
  const frozenColumns = useMemo(
    () => visibleIndexes(columnOffsets, [0, frozen.column - 1]),
    [columnOffsets, frozen.column],
  );
  // The scrolling panes reach to the end of the sheet, not just to the last row or column drawn.
  const [lastRow, lastColumn] = [sheet.rows - 1, sheet.columns - 1];
  // An offset is where a row begins, and so the height of all rows before it: with two rows of 24
  // pixels frozen, the entry at 2 is 48. Hidden rows add nothing, and with nothing frozen it is 0.
  const frozenHeight = rowOffsets[frozen.row]!;
  const frozenWidth = columnOffsets[frozen.column]!;
  // Shared by all four panes, which differ only in the part of the sheet they cover, the rows and
  // columns they draw and where they start.
  const common = { sheet, rowOffsets, columnOffsets, rect, focus: active, activeId, pattern, notes };
  return (
    <div
      className="relative grid *:[grid-area:1/1]"
      style={{ width: headerWidthPx + columnOffsets.at(-1)!, height: headerHeightPx + rowOffsets.at(-1)! }}
    >
      <SheetPane
        {...common}
        pane={{ top: frozen.row, left: frozen.column, bottom: lastRow, right: lastColumn }}
        rows={rows}
        columns={columns}
        top={headerHeightPx + frozenHeight}
      />
      <div
        className={cn(layerClass, "top-0 w-full", frozenHeight > 0 && "border-b border-line-strong")}
        style={{ height: headerHeightPx + frozenHeight }}
      >
        <SheetColumnHeaders columns={columns} offsets={columnOffsets} from={frozenWidth} rect={rect} />
        <SheetPane
          {...common}
          pane={{ top: 0, left: frozen.column, bottom: frozen.row - 1, right: lastColumn }}
          rows={frozenRows}
          columns={columns}
          top={headerHeightPx}
        />
      </div>
      <div
        className={cn(layerClass, "left-0 h-full", frozenWidth > 0 && "border-r border-line-strong")}
        style={{ width: headerWidthPx + frozenWidth }}
      >
        <SheetRowHeaders rows={rows} offsets={rowOffsets} rect={rect} />
        <SheetPane
          {...common}
          pane={{ top: frozen.row, left: 0, bottom: lastRow, right: frozen.column - 1 }}
          rows={rows}
          columns={frozenColumns}
          top={headerHeightPx + frozenHeight}
        />
      </div>
      <div
        className={cn(
          layerClass,
          "top-0 left-0 z-2 border-line-strong",
          frozenHeight > 0 && "border-b",
          frozenWidth > 0 && "border-r",
        )}
        style={{ width: headerWidthPx + frozenWidth, height: headerHeightPx + frozenHeight }}
      >
        <SheetColumnHeaders columns={frozenColumns} offsets={columnOffsets} from={0} rect={rect} />
        <SheetRowHeaders rows={frozenRows} offsets={rowOffsets} rect={rect} />
        <SheetPane
          {...common}
          pane={{ top: 0, left: 0, bottom: frozen.row - 1, right: frozen.column - 1 }}
          rows={frozenRows}
          columns={frozenColumns}
          top={headerHeightPx}
        />
        <div role="row" aria-rowindex={1}>
          <div role="columnheader" aria-colindex={1}>
            <button
              type="button"
              tabIndex={-1}
              aria-label="Select every cell"
              onClick={onSelectAll}
              className="absolute top-0 left-0 border-r border-b border-line-subtle transition-colors over:bg-state-hover"
              style={{ width: headerWidthPx, height: headerHeightPx }}
            />
          </div>
        </div>
      </div>
    </div>
  );
}
