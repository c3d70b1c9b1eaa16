import { keepReadingPlace, readingPlace } from "~/pages/threads/reading-places.ts";
import { rowsBelowTop } from "./list-rows.ts";

/** Keeps the place of a list that the person has scrolled; any other opens at its end again. */
export function saveScrollAnchor(sessionId: string, list: HTMLElement, isSticking: boolean): void {
  const row = isSticking ? undefined : firstVisibleRow(list);
  const topOf = (element: Element): number => element.getBoundingClientRect().top;
  keepReadingPlace(sessionId, row && { id: rowIdOf(row), offset: topOf(row) - topOf(list) });
}

/** The id of the row at which a conversation was left; nothing when that was at its end. */
export function leftRowId(sessionId: string): string | undefined {
  return readingPlace(sessionId)?.id;
}

/** The row at which a conversation was left, and where it stood. */
export function findAnchorRow(
  sessionId: string,
  list: HTMLElement,
): { readonly row: Element; readonly offset: number } | undefined {
  const anchor = readingPlace(sessionId);
  const row = anchor && [...list.querySelectorAll(rowSelector)].find((one) => rowIdOf(one) === anchor.id);
  return row && { row, offset: anchor.offset };
}

/** The row by which the view is held while earlier messages come in above it. */
export function firstVisibleRow(list: HTMLElement): Element | undefined {
  for (const row of rowsBelowTop(list)) {
    // What opens with a motion has the row within.
    const named = row.matches(rowSelector) ? row : row.querySelector(rowSelector);
    if (named) return named;
  }
  return undefined;
}

const rowSelector = "[data-row], [data-request], [data-task]";

function rowIdOf(row: Element): string {
  const { row: id, task, request } = (row as HTMLElement).dataset;
  return id ?? task ?? request ?? "";
}
