/*
 * Shows a menu with one item: it freezes at the top left corner of the selection or, when anything
 * is frozen already, undoes that. Either way a cell goes to onFreeze, and its row and column say
 * how many of each stay in place.
 */
import { MenuItem, MenuPopup } from "~/pages/ui/menu.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { columnName } from "./cell-names.ts";
import { type Cell, firstCell, type Rectangle } from "./cells.ts";
import type { GridGeometry } from "./grid-geometry.ts";

interface FreezeMenuProps {
  readonly label: string;
  readonly grid: HTMLElement | null;
  readonly geometry: GridGeometry;
  readonly rect: Rectangle;
  readonly onFreeze: (frozen: Cell) => void;
}

/** Keeps the rows above and the columns left of the selection in sight, or lets them scroll again. */
export function FreezeMenu({ label, grid, geometry, rect, onFreeze }: FreezeMenuProps) {
  const { frozen, rowOffsets, columnOffsets } = geometry;
  const isFrozen = frozen.row > 0 || frozen.column > 0;
  const isAtStart = rect.top === 0 && rect.left === 0;
  // Nothing lies before the first cell, so there the first row is frozen instead. Otherwise a
  // selection that begins at row index 2 freezes rows 0 and 1, which the label calls "row 2".
  const point = isAtStart ? { row: 1, column: 0 } : { row: rect.top, column: rect.left };
  const parts = [
    ...(point.row > 0 ? [`row ${point.row}`] : []),
    ...(point.column > 0 ? [`column ${columnName(point.column - 1)}`] : []),
  ];
  const freeze = () => {
    // Frozen cells take their room from what scrolls, so they may fill at most half the grid in
    // each direction. Without a grid there is nothing to measure, and the point is accepted.
    const isTooLarge =
      grid &&
      (rowOffsets[point.row]! > grid.clientHeight / 2 || columnOffsets[point.column]! > grid.clientWidth / 2);
    if (isTooLarge) toast("Select a cell nearer the top left to freeze there");
    else onFreeze(point);
  };
  return (
    <MenuPopup aria-label={label} className="w-auto">
      {isFrozen ? (
        <MenuItem onClick={() => onFreeze(firstCell)}>Unfreeze rows and columns</MenuItem>
      ) : (
        <MenuItem onClick={freeze}>Freeze up to {parts.join(" and ")}</MenuItem>
      )}
    </MenuPopup>
  );
}
