/** Rows and columns count from 0. */
export interface Cell {
  readonly row: number;
  readonly column: number;
}

/** All four sides belong to it. */
export interface Rectangle {
  readonly top: number;
  readonly left: number;
  readonly bottom: number;
  readonly right: number;
}

/** How much of a sheet is shown. */
export interface SheetSize {
  readonly rows: number;
  readonly columns: number;
}

export const firstCell: Cell = { row: 0, column: 0 };

export function rectangleOf(one: Cell, other: Cell): Rectangle {
  return {
    top: Math.min(one.row, other.row),
    left: Math.min(one.column, other.column),
    bottom: Math.max(one.row, other.row),
    right: Math.max(one.column, other.column),
  };
}

export function cellCount({ top, left, bottom, right }: Rectangle): number {
  return (bottom - top + 1) * (right - left + 1);
}

export function containsCell({ top, left, bottom, right }: Rectangle, { row, column }: Cell): boolean {
  return row >= top && row <= bottom && column >= left && column <= right;
}

export function overlap(one: Rectangle, other: Rectangle): boolean {
  return (
    one.top <= other.bottom && other.top <= one.bottom && one.left <= other.right && other.left <= one.right
  );
}

/** What of a rectangle is shown; nothing when it begins beyond that. */
export function clipToSheet(rect: Rectangle, { rows, columns }: SheetSize): Rectangle | undefined {
  if (rect.top >= rows || rect.left >= columns) return undefined;
  return { ...rect, bottom: Math.min(rect.bottom, rows - 1), right: Math.min(rect.right, columns - 1) };
}

/** Merged cells in a long chain are gone through again for each link. No ordinary sheet needs as many rounds. */
const mostRounds = 100;

/** Takes in every merged range that the rectangle touches, and those that it touches then. */
function growToMerges(rect: Rectangle, merges: readonly Rectangle[], rounds = mostRounds): Rectangle {
  const grown = merges.reduce(
    (whole, merge) =>
      overlap(whole, merge)
        ? {
            top: Math.min(whole.top, merge.top),
            left: Math.min(whole.left, merge.left),
            bottom: Math.max(whole.bottom, merge.bottom),
            right: Math.max(whole.right, merge.right),
          }
        : whole,
    rect,
  );
  return rounds === 1 || cellCount(grown) === cellCount(rect)
    ? grown
    : growToMerges(grown, merges, rounds - 1);
}

/** What is selected between two cells. Whole rows and columns stay as they are. */
export function selectionRect(
  anchor: Cell,
  focus: Cell,
  { rows, columns }: SheetSize,
  merges: readonly Rectangle[],
): Rectangle {
  const rect = rectangleOf(anchor, focus);
  const hasWholeRows = rect.left === 0 && rect.right === columns - 1;
  const hasWholeColumns = rect.top === 0 && rect.bottom === rows - 1;
  return hasWholeRows || hasWholeColumns ? rect : growToMerges(rect, merges);
}
