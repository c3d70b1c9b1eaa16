/*
 * Turns what was typed into a pattern and collects the cells whose text matches it, with the index
 * of their sheet, until foundLimit is reached.
 */
import type { Cell } from "./cells.ts";
import type { ShownSheet } from "./shown-sheet.ts";

interface FoundCell extends Cell {
  readonly sheet: number;
}

export const foundLimit = 5000;

export function findPattern(query: string): RegExp | undefined {
  // Characters with a meaning of their own in a pattern are escaped, so "a.b" doesn't find "axb".
  // An empty query gives no pattern, for which findCells finds nothing.
  return query ? new RegExp(query.replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&"), "iu") : undefined;
}

/** The cells of a workbook that hold a text, sheet by sheet and row by row. */
export function findCells(sheets: readonly ShownSheet[], pattern: RegExp | undefined): readonly FoundCell[] {
  const found: FoundCell[] = [];
  if (!pattern) return found;
  for (const [sheet, { cells, rows, columns }] of sheets.entries())
    for (let row = 0; row < Math.min(rows, cells.length); row++)
      for (let column = 0; column < Math.min(columns, cells[row]!.length); column++) {
        if (!pattern.test(cells[row]![column]!)) continue;
        found.push({ sheet, row, column });
        if (found.length === foundLimit) return found;
      }
  return found;
}
