/*
 * Finds the cell a key leads to, stepping over hidden rows and columns. It moves nothing itself:
 * the caller gets a new cell, or undefined for keys that have no meaning here.
 */
import type { KeyboardEvent } from "react";
import { type Cell, containsCell, type Rectangle } from "./cells.ts";
import { gridAxes, type GridGeometry } from "./grid-geometry.ts";
import { stepVisible } from "./offsets.ts";
import { rowHeightPx } from "./sheet-measures.ts";

/** Where a key leads from a cell; nothing for a key that moves nothing. */
export function cellAfterKey(
  { key, ctrlKey, metaKey, altKey, currentTarget: grid }: KeyboardEvent<HTMLElement>,
  from: Cell,
  merges: readonly Rectangle[],
  geometry: GridGeometry,
): Cell | undefined {
  if (ctrlKey || metaKey || altKey) return undefined;
  const { rowOffsets, columnOffsets } = geometry;
  // From a merged range, a step begins at its edge on that side, not at the cell itself.
  const own = merges.find((merge) => containsCell(merge, from)) ?? {
    top: from.row,
    bottom: from.row,
    left: from.column,
    right: from.column,
  };
  // Each step changes one coordinate and keeps the other. In a range merged over rows 2 to 4, the
  // down arrow starts at 4 and lands on 5; at the sheet's edge the start itself comes back.
  const down = (start: number, steps: number) => ({ ...from, row: stepVisible(rowOffsets, start, steps) });
  const along = (start: number, steps: number) => ({
    ...from,
    column: stepVisible(columnOffsets, start, steps),
  });
  switch (key) {
    case "ArrowUp":
      return down(own.top, -1);
    case "ArrowDown":
      return down(own.bottom, 1);
    case "ArrowLeft":
      return along(own.left, -1);
    case "ArrowRight":
      return along(own.right, 1);
    case "PageUp":
      return down(own.top, -pageRows(geometry, grid));
    case "PageDown":
      return down(own.bottom, pageRows(geometry, grid));
    case "Home":
      // Starting one before the first column makes the step land on the first visible one, even if
      // column 0 is hidden. End does the same from one past the last.
      return along(-1, 1);
    case "End":
      return along(columnOffsets.length - 1, -1);
    default:
      return undefined;
  }
}

function pageRows(geometry: GridGeometry, grid: HTMLElement): number {
  const { viewport, frozenPx } = gridAxes(geometry, grid).rows;
  // Two rows less than fit, so that some of the previous page stays in sight, and at least one, so
  // that the key still moves in a very low grid.
  return Math.max(1, Math.floor((viewport - frozenPx) / rowHeightPx) - 2);
}
