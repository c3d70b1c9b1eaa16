/*
 * Decides from where a press lands and from the kind of pointer whether it resizes a column or
 * selects cells, then listens on the grid until the pointer is released or cancelled. A selection
 * has a fixed anchor and a focus that follows the pointer, reported through select as it changes
 * and through onEnd on release. Listeners and the scrolling loop hang on one abort signal, so they
 * all stop together.
 */
import type { PointerEvent as ReactPointerEvent } from "react";
import { type Cell, firstCell, type SheetSize } from "./cells.ts";
import { cellAtPoint, type GridAxis, gridAxes, type GridGeometry } from "./grid-geometry.ts";
import { sizeAt } from "./offsets.ts";
import { headerHeightPx, headerWidthPx, narrowestColumnPx } from "./sheet-measures.ts";

/** The grid as it is when the press begins, and what the press may change. */
interface PressedGrid {
  readonly geometry: GridGeometry;
  readonly size: SheetSize;
  /** Where the selection began. */
  readonly anchor: Cell;
  readonly select: (anchor: Cell, focus: Cell) => void;
  readonly resize: (column: number, width: number) => void;
  /** The person has let go of what they selected, which may not be drawn yet. */
  readonly onEnd: (anchor: Cell, focus: Cell) => void;
}

type Gesture = "tap" | "rows" | "columns" | "cells";

/**
 * A press counts as a drag beyond this distance, across and down added up: 3 and 1 is still no
 * drag, 3 and 2 is.
 */
const movedPx = 4;
const scrollEdgePx = 16;
const scrollStepPx = 24;

/** Follows a press on the grid until it ends: it selects cells, whole rows or columns, or resizes a column. */
export function followGridPointer(event: ReactPointerEvent<HTMLElement>, target: PressedGrid): void {
  const { currentTarget: grid, clientX, clientY } = event;
  const pressed = event.target as Element;
  const { left, top } = grid.getBoundingClientRect();
  const [x, y] = [clientX - left, clientY - top];
  // clientWidth and clientHeight leave out the scrollbars, so a press at or past them is on one
  // and must not select.
  const isOnScrollbar = x >= grid.clientWidth || y >= grid.clientHeight;
  if (event.button !== 0 || isOnScrollbar || pressed.closest("button")) return;
  const handle = pressed.closest<HTMLElement>("[data-resize]");
  // By touch a resize handle does nothing special; the press goes on as a tap.
  if (handle && event.pointerType !== "touch")
    resizeColumn(event.nativeEvent, grid, Number(handle.dataset["resize"]), target);
  else {
    const gesture =
      event.pointerType === "touch"
        ? "tap"
        : y < headerHeightPx
          ? "columns"
          : x < headerWidthPx
            ? "rows"
            : "cells";
    selectCells(event.nativeEvent, grid, gesture, target);
  }
}

function resizeColumn(
  { clientX: start, pointerId }: PointerEvent,
  grid: HTMLElement,
  column: number,
  { geometry, resize }: PressedGrid,
): void {
  // The width is taken once, and each move is measured from where the press began, so moves don't
  // add up. A column of 100 pixels pressed at 300 is 140 wide with the pointer at 340.
  const width = sizeAt(geometry.columnOffsets, column);
  const following = capture(grid, pointerId);
  grid.addEventListener(
    "pointermove",
    ({ clientX }) => resize(column, Math.max(narrowestColumnPx, Math.round(width + clientX - start))),
    following,
  );
}

function selectCells(start: PointerEvent, grid: HTMLElement, gesture: Gesture, target: PressedGrid): void {
  const { geometry, anchor: from, size } = target;
  const pressed = cellAtPoint(geometry, grid, start);
  const last = { row: size.rows - 1, column: size.columns - 1 };
  // With shift held, a press on cells extends the earlier selection from its anchor. Whole rows
  // start at column 0 and whole columns at row 0, and follow takes the focus to the far end.
  const anchor = {
    tap: pressed,
    cells: start.shiftKey ? from : pressed,
    rows: { ...firstCell, row: pressed.row },
    columns: { ...firstCell, column: pressed.column },
  }[gesture];
  let pointer = start;
  let hasMoved = false;
  let focus = anchor;
  const follow = () => {
    const { row, column } = cellAtPoint(geometry, grid, pointer);
    focus = {
      row: gesture === "columns" ? last.row : row,
      column: gesture === "rows" ? last.column : column,
    };
    target.select(anchor, focus);
  };

  // A tap selects nothing before release, so it neither captures the pointer nor starts the
  // scrolling loop.
  const following = gesture === "tap" ? endOfPointer(grid) : capture(grid, start.pointerId);
  if (gesture !== "tap") {
    follow();
    // A pointer resting at the edge sends no moves, so a loop over frames keeps scrolling. It
    // waits for hasMoved, or a plain click near the edge would scroll the sheet.
    let frame = requestAnimationFrame(function scroll() {
      frame = requestAnimationFrame(scroll);
      if (!hasMoved) return;
      const { rows, columns } = gridAxes(geometry, grid, pointer);
      const top = gesture === "columns" ? 0 : scrollStep(rows);
      const left = gesture === "rows" ? 0 : scrollStep(columns);
      if (!top && !left) return;
      const before = [grid.scrollTop, grid.scrollLeft];
      grid.scrollBy({ top, left, behavior: "instant" });
      // The same pointer is over another cell after a scroll, so the focus is found again. At the
      // end of the sheet nothing moves and select isn't called.
      if (grid.scrollTop !== before[0] || grid.scrollLeft !== before[1]) follow();
    });
    following.signal.addEventListener("abort", () => cancelAnimationFrame(frame));
  }
  grid.addEventListener(
    "pointermove",
    (move) => {
      pointer = move;
      hasMoved ||= Math.abs(move.clientX - start.clientX) + Math.abs(move.clientY - start.clientY) > movedPx;
      if (hasMoved && gesture !== "tap") follow();
    },
    following,
  );
  grid.addEventListener(
    "pointerup",
    () => {
      if (gesture === "tap") {
        // Judged by where the finger went down: a tap that wandered, or that began on a header,
        // selects nothing and doesn't reach onEnd.
        const { rows, columns } = gridAxes(geometry, grid, start);
        const isOnCell = rows.position >= rows.headerPx && columns.position >= columns.headerPx;
        if (hasMoved || !isOnCell) return;
        follow();
      }
      target.onEnd(anchor, focus);
    },
    following,
  );
}

/** How far to scroll when the pointer nears, or has left, the part that scrolls. */
function scrollStep({ frozenPx, headerPx, viewport, position }: GridAxis): number {
  // The edge counts from below the header and the frozen cells, since what scrolls begins there.
  // This side is tested first and wins in a grid too small for both.
  if (position < headerPx + frozenPx + scrollEdgePx) return -scrollStepPx;
  return position > viewport - scrollEdgePx ? scrollStepPx : 0;
}

function capture(grid: HTMLElement, pointerId: number): { readonly signal: AbortSignal } {
  grid.setPointerCapture(pointerId);
  return endOfPointer(grid);
}

/** Stops listening to a press once everything has heard of its end. */
function endOfPointer(grid: HTMLElement): { readonly signal: AbortSignal } {
  const following = new AbortController();
  // This listener is added before the one that calls onEnd. Aborting at once would remove that one
  // before its turn, so the abort waits for a timeout.
  const end = () => setTimeout(() => following.abort());
  for (const type of ["pointerup", "pointercancel"] as const)
    grid.addEventListener(type, end, { once: true, signal: following.signal });
  return following;
}
