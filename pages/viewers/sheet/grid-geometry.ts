import type { Cell } from "./cells.ts";
import { indexAt, type Offsets, type Run, visibleRange } from "./offsets.ts";
import { headerHeightPx, headerWidthPx } from "./sheet-measures.ts";

/** Where the cells of a sheet lie in the element that scrolls them. */
export interface GridGeometry {
  readonly rowOffsets: Offsets;
  readonly columnOffsets: Offsets;
  /** The rows above it and the columns left of it stay where they are. */
  readonly frozen: Cell;
}

/** One direction of the grid, so that both are reckoned in the same way. */
export interface GridAxis {
  readonly offsets: Offsets;
  /** Where frozen cells end, and what scrolls begins; without the header. */
  readonly frozenPx: number;
  readonly headerPx: number;
  readonly scroll: number;
  readonly viewport: number;
  /** The pointer, from the start of the grid. */
  readonly position: number;
}

type Point = Pick<PointerEvent, "clientX" | "clientY">;

export function gridAxes(
  { rowOffsets, columnOffsets, frozen }: GridGeometry,
  grid: HTMLElement,
  { clientX, clientY }: Point = { clientX: 0, clientY: 0 },
): { readonly rows: GridAxis; readonly columns: GridAxis } {
  const { left, top } = grid.getBoundingClientRect();
  return {
    rows: {
      offsets: rowOffsets,
      frozenPx: rowOffsets[frozen.row] ?? 0,
      headerPx: headerHeightPx,
      scroll: grid.scrollTop,
      viewport: grid.clientHeight,
      position: clientY - top,
    },
    columns: {
      offsets: columnOffsets,
      frozenPx: columnOffsets[frozen.column] ?? 0,
      headerPx: headerWidthPx,
      scroll: grid.scrollLeft,
      viewport: grid.clientWidth,
      position: clientX - left,
    },
  };
}

export function cellAtPoint(geometry: GridGeometry, grid: HTMLElement, point: Point): Cell {
  const { rows, columns } = gridAxes(geometry, grid, point);
  return { row: indexAtPointer(rows), column: indexAtPointer(columns) };
}

function indexAtPointer({ offsets, frozenPx, headerPx, scroll, viewport, position }: GridAxis): number {
  const inside = Math.min(viewport, position) - headerPx;
  const place = inside < frozenPx ? Math.max(0, inside) : inside + scroll;
  // A pointer beyond the last cell counts as on it.
  return indexAt(offsets, Math.min(place, offsets.at(-1)! - 1));
}

/** Scrolls as little as shows the whole cell. */
export function revealCell(geometry: GridGeometry, grid: HTMLElement, { row, column }: Cell): void {
  const { rows, columns } = gridAxes(geometry, grid);
  const top = row < geometry.frozen.row ? rows.scroll : scrollTo(rows, row);
  const left = column < geometry.frozen.column ? columns.scroll : scrollTo(columns, column);
  if (top !== rows.scroll || left !== columns.scroll) grid.scrollTo({ top, left, behavior: "instant" });
}

function scrollTo({ offsets, frozenPx, headerPx, scroll, viewport }: GridAxis, index: number): number {
  const start = offsets[index]! - frozenPx;
  const end = offsets[index + 1]! - (viewport - headerPx);
  return Math.min(start, Math.max(end, scroll));
}

/** The rows and columns to draw. */
export function visibleWindow(
  grid: HTMLElement,
  rowOffsets: Offsets,
  columnOffsets: Offsets,
): { readonly rows: Run; readonly columns: Run } {
  return {
    rows: visibleRange(rowOffsets, grid.scrollTop, grid.clientHeight, 8, 4),
    columns: visibleRange(columnOffsets, grid.scrollLeft, grid.clientWidth, 3, 2),
  };
}
