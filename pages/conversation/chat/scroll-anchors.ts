import { rowsBelowTop } from "./list-rows.ts";

/** Where a conversation stood when the person left it. */
interface ScrollAnchor {
  /** Of the first visible row that has one. */
  readonly id: string;
  /** From the top of the list to the top of the row, in pixels. */
  readonly offset: number;
}

const mostSessions = 50;
const scrollAnchors = new Map<string, ScrollAnchor>();

/** Keeps the place of a list that the person has scrolled; any other opens at its end again. */
export function saveScrollAnchor(sessionId: string, list: HTMLElement, isSticking: boolean): void {
  scrollAnchors.delete(sessionId);
  const row = isSticking ? undefined : firstVisibleRow(list);
  if (!row) return;
  const offset = row.getBoundingClientRect().top - list.getBoundingClientRect().top;
  scrollAnchors.set(sessionId, { id: rowIdOf(row), offset });
  const [oldest] = scrollAnchors.keys();
  if (scrollAnchors.size > mostSessions && oldest !== undefined) scrollAnchors.delete(oldest);
}

/** The id of the row at which a conversation was left; nothing when that was at its end. */
export function leftRowId(sessionId: string): string | undefined {
  return scrollAnchors.get(sessionId)?.id;
}

/** The row at which a conversation was left, and where it stood. */
export function findAnchorRow(
  sessionId: string,
  list: HTMLElement,
): { readonly row: Element; readonly offset: number } | undefined {
  const anchor = scrollAnchors.get(sessionId);
  const row = anchor && [...list.querySelectorAll(rowSelector)].find((one) => rowIdOf(one) === anchor.id);
  return row && { row, offset: anchor.offset };
}

/** The row by which the view is held while earlier messages come in above it. */
export function firstVisibleRow(list: HTMLElement): Element | undefined {
  return rowsBelowTop(list).find((row) => row.matches(rowSelector));
}

const rowSelector = "[data-row], [data-request], [data-task]";

function rowIdOf(row: Element): string {
  const { row: id, task, request } = (row as HTMLElement).dataset;
  return id ?? task ?? request ?? "";
}
