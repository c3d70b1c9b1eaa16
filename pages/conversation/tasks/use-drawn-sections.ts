import { useState, useTransition } from "react";
import type { TaskLogRow } from "./task-log-rows.ts";

interface Section {
  /** Counts from the beginning of the log, so that a section keeps its rows while the log grows. */
  readonly number: number;
  readonly rows: readonly TaskLogRow[];
}

export interface EarlierRows {
  readonly more: boolean;
  readonly loading: boolean;
  readonly error: "";
  /** `hold` runs right before rows come in at the beginning. */
  readonly load: (hold: () => void) => void;
}

export function rowIdOf({ key }: TaskLogRow): string {
  return `t-${key}`;
}

const sectionRows = 25;
/** What the window shows comes first, and what lies above it right after that. */
const leastRowsAtFirst = 20;
const sectionsAtOnce = 4;
/** Whoever left the log further up than this finds its end again, in place of a page that stands still. */
const mostSectionsAtFirst = 40;

/** The newest rows of a log, and earlier ones as the person comes near them. `left` is where the person left it. */
export function useDrawnSections(
  rows: readonly TaskLogRow[],
  left: string | undefined,
): { readonly sections: readonly Section[]; readonly earlier: EarlierRows } {
  const [isDrawing, startDrawing] = useTransition();
  const [first, setFirst] = useState<number>();
  const begin = first ?? firstSection(rows, left);
  if (first === undefined && rows.length > 0) setFirst(begin);
  const count = Math.ceil(rows.length / sectionRows);
  const sections = Array.from({ length: Math.max(0, count - begin) }, (_, index): Section => {
    const number = begin + index;
    return { number, rows: rows.slice(number * sectionRows, (number + 1) * sectionRows) };
  });
  const load = (hold: () => void): void => {
    hold();
    startDrawing(() => setFirst(Math.max(0, begin - sectionsAtOnce)));
  };
  return { sections, earlier: { more: begin > 0, loading: isDrawing, error: "", load } };
}

/** Where drawing begins: so that the newest rows are there, and the one at which the person left the log. */
function firstSection(rows: readonly TaskLogRow[], left: string | undefined): number {
  const count = Math.ceil(rows.length / sectionRows);
  const newest = Math.max(0, Math.floor((rows.length - leastRowsAtFirst) / sectionRows));
  const row = left === undefined ? -1 : rows.findLastIndex((one) => rowIdOf(one) === left);
  const wanted = Math.floor(row / sectionRows) - 1;
  return row < 0 || wanted < count - mostSectionsAtFirst ? newest : Math.max(0, Math.min(newest, wanted));
}
