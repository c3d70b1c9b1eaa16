interface PaletteLayout {
  readonly columns: number;
  readonly rows: number;
  readonly rowHeight: number;
  /** It is too low for all rows, and scrolls sideways. */
  readonly isStrip: boolean;
}

const lowestGridPx = 288;
const highestRowPx = 44;
/** Low enough for the smallest window, and still easy to press. */
export const lowestRowPx = 28;
const usualRowPx = 36;

/** How so many colours are laid out; without a height yet, as in the lowest box. */
export function paletteLayout(count: number, isWide: boolean, heightPx?: number): PaletteLayout {
  const isStrip = !isWide && (heightPx ?? 0) < lowestGridPx;
  const columns = isWide || isStrip ? 16 : 8;
  const rows = Math.ceil(count / columns);
  const room = heightPx === undefined ? usualRowPx : Math.floor(heightPx / Math.max(rows, 1));
  const rowHeight = Math.min(highestRowPx, Math.max(lowestRowPx, room));
  return { columns, rows, rowHeight, isStrip };
}
