import { parseRange } from "~/pages/viewers/sheet/cell-names.ts";
import type { NotePlace } from "./note-draft.ts";

/** The notes on a workbook, sheet by sheet and there row by row. Those on sheets that are gone come first. */
export function inSheetOrder<Note extends NotePlace>(
  notes: readonly Note[],
  sheets: readonly string[],
): readonly Note[] {
  const placeOf = ({ cells }: Note) => {
    const rect = cells && parseRange(cells.range);
    return [sheets.indexOf(cells?.sheet ?? ""), rect?.top ?? 0, rect?.left ?? 0];
  };
  return notes.toSorted((one, other) => {
    const [from, to] = [placeOf(one), placeOf(other)];
    const at = from.findIndex((value, index) => value !== to[index]);
    return at < 0 ? 0 : from[at]! - to[at]!;
  });
}
