import { sheetTextClass } from "./sheet-measures.ts";
import type { ShownSheet } from "./shown-sheet.ts";

const measuredRows = 200;
const measuredLetters = 80;
const paddingPx = 18;
const narrowestPx = 56;
const widestPx = 320;

const measured = new WeakMap<ShownSheet, readonly number[]>();

/** Widths that fit what the columns hold near the top of the sheet; measured once. */
export function sheetColumnWidths(sheet: ShownSheet): readonly number[] {
  let widths = measured.get(sheet);
  if (!widths) {
    widths = measureTexts(longestTexts(sheet)).map((width) =>
      Math.min(widestPx, Math.max(narrowestPx, Math.ceil(width) + paddingPx)),
    );
    measured.set(sheet, widths);
  }
  return widths;
}

function longestTexts({ cells, columns, merges }: ShownSheet): readonly string[] {
  // Cells that are merged over several columns: their texts don't make the first of these wider.
  const spread = new Set(
    merges.filter(({ left, right }) => right > left).map(({ top, left }) => `${top} ${left}`),
  );
  const longest = Array.from({ length: columns }, () => "");
  for (const [row, texts] of cells.slice(0, measuredRows).entries())
    for (const [column, text] of texts.slice(0, columns).entries())
      if (text.length > longest[column]!.length && !spread.has(`${row} ${column}`)) longest[column] = text;
  return longest.map((text) => text.slice(0, measuredLetters));
}

/** Measured on the page itself, in the font that the cells have. */
function measureTexts(texts: readonly string[]): readonly number[] {
  const ruler = document.createElement("div");
  ruler.className = `${sheetTextClass} invisible fixed whitespace-pre`;
  ruler.append(
    ...texts.map((text) => {
      const line = document.createElement("span");
      line.textContent = text;
      line.className = "absolute";
      return line;
    }),
  );
  document.body.append(ruler);
  const widths = Array.from(ruler.children, (line) => line.getBoundingClientRect().width);
  ruler.remove();
  return widths;
}
