/** Where a conversation stood when the person left it. */
export interface ScrollAnchor {
  /** Of the first visible row that has one. */
  readonly id: string;
  /** The row's place, counted from the end. */
  readonly fromEnd: number;
  /** From the top of the list to the top of the row, in pixels. */
  readonly offset: number;
}

const mostSessions = 50;
const scrollAnchors = new Map<string, ScrollAnchor>();

/** Keeps the place of a list that the person has scrolled; any other opens at its end again. */
export function saveScrollAnchor(sessionId: string, list: HTMLElement, isSticking: boolean): void {
  scrollAnchors.delete(sessionId);
  if (isSticking) return;
  const top = list.getBoundingClientRect().top;
  const rows = [...list.children];
  const visible = rows.filter((row) => {
    const { height, bottom } = row.getBoundingClientRect();
    return height > 0 && bottom > top;
  });
  const row = visible.find(rowIdOf) ?? visible[0];
  if (!row) return;
  scrollAnchors.set(sessionId, {
    id: rowIdOf(row),
    fromEnd: rows.length - rows.indexOf(row),
    offset: row.getBoundingClientRect().top - top,
  });
  const [oldest] = scrollAnchors.keys();
  if (scrollAnchors.size > mostSessions && oldest !== undefined) scrollAnchors.delete(oldest);
}

/** The row at which a conversation was left, and where it stood. */
export function findAnchorRow(
  sessionId: string,
  list: HTMLElement,
): { readonly row: Element; readonly offset: number } | undefined {
  const anchor = scrollAnchors.get(sessionId);
  if (!anchor) return undefined;
  const rows = [...list.children];
  const row = rows.find((one) => anchor.id !== "" && rowIdOf(one) === anchor.id) ?? rows.at(-anchor.fromEnd);
  return row && { row, offset: anchor.offset };
}

/** The row by which the view is held while earlier messages come in above it. */
export function firstVisibleRow(list: HTMLElement): Element | undefined {
  const top = list.getBoundingClientRect().top;
  return [...list.children].find(
    (row) => row.matches("[data-row], [data-request]") && row.getBoundingClientRect().bottom > top,
  );
}

function rowIdOf(row: Element): string {
  const data = row instanceof HTMLElement ? row.dataset : {};
  return data["row"] ?? (row.id || (data["task"] ?? data["request"] ?? ""));
}
