/*
 * Turns a sheet as it was read into the form that is drawn, searched and selected. The size is
 * settled first, because merges, hidden rows and columns and the notice are all measured against
 * it. The cells are handed on uncut, so whoever reads them has to stay within `rows` and
 * `columns`.
 */
import { mostSheetColumns, mostSheetRows } from "~/packages/agreed/limits.ts";
import { parseRange } from "./cell-names.ts";
import { clipToSheet, type Rectangle, type SheetSize } from "./cells.ts";
import type { RenderedSheet } from "./grid-rendition.ts";

/** A sheet as far as it is shown, searched and selected. */
export interface ShownSheet extends SheetSize {
  readonly name: string;
  readonly cells: readonly (readonly string[])[];
  readonly merges: readonly Rectangle[];
  readonly hiddenRows: ReadonlySet<number>;
  readonly hiddenColumns: ReadonlySet<number>;
  readonly formulas: ReadonlyMap<string, string>;
  readonly hidden: boolean;
  /** Says what is left out, without a full stop; empty when all is shown. */
  readonly limitNotice: string;
}

export function shownSheet(sheet: RenderedSheet): ShownSheet {
  const size = shownSize(sheet);
  return {
    ...size,
    name: sheet.name,
    cells: sheet.cells,
    merges: sheet.merges.flatMap((text) => {
      // A text that is no range and a range with no part in the sheet both end as an empty list,
      // which `flatMap` drops.
      const range = parseRange(text);
      return (range && clipToSheet(range, size)) ?? [];
    }),
    hiddenRows: indexesOf(sheet.hiddenRows, size.rows),
    hiddenColumns: indexesOf(sheet.hiddenColumns, size.columns),
    formulas: new Map(Object.entries(sheet.formulas ?? {})),
    hidden: sheet.hidden === true,
    limitNotice: limitNotice(sheet, size),
  };
}

function shownSize({ rows, columns, cells, cut }: RenderedSheet): SheetSize {
  // Rows without cells are normally still shown, as blank ones. Only in a cut sheet do the cells
  // limit them: of 20,000 rows with 3,000 given, 5,000 are shown when uncut and 3,000 when cut.
  const given = cut ? Math.min(rows, cells.length) : rows;
  return {
    rows: Math.max(0, Math.min(mostSheetRows, given)),
    columns: Math.max(0, Math.min(mostSheetColumns, columns)),
  };
}

function limitNotice({ rows, columns, cut }: RenderedSheet, shown: SheetSize): string {
  // Gives a list of one or none, so that "and" appears only when both rows and columns are left
  // out.
  const part = (count: number, total: number, noun: string) =>
    count < total ? [`the first ${grouped(count)} of ${grouped(total)} ${noun}`] : [];
  const parts = [...part(shown.rows, rows, "rows"), ...part(shown.columns, columns, "columns")];
  if (parts.length > 0) return `Showing ${parts.join(" and ")}`;
  return cut ? `Showing the first ${grouped(shown.rows)} rows; the file has more` : "";
}

function grouped(count: number): string {
  return count.toLocaleString("en");
}

function indexesOf(runs: RenderedSheet["hiddenRows"], limit: number): ReadonlySet<number> {
  const indexes = new Set<number>();
  // Runs count from one and include their last index; a run of one number is a single row or
  // column. With a limit of 5, the run [4, 9] adds 3 and 4. Stopping at the limit also keeps a
  // huge run from costing more than the sheet is long.
  for (const [first = 1, last = first] of runs ?? [])
    for (let at = Math.max(1, first); at <= Math.min(last, limit); at++) indexes.add(at - 1);
  return indexes;
}
