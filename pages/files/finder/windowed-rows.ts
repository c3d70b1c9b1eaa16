import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { indexAt, rowsOf } from "./item-attributes.ts";

interface Rows {
  readonly columns: number;
  /** The height of a row, and what lies between two. */
  readonly base: number;
  readonly gap: number;
  readonly start: number;
  readonly end: number;
}

export interface WindowedRows {
  readonly columns: number;
  /** The items to draw. */
  readonly from: number;
  readonly to: number;
  /** The height of what isn't drawn on either side. */
  readonly before: number;
  readonly after: number;
  readonly rows: Rows;
}

const blockRows = 3;
const spareRows = 6;
const firstPaint: Rows = { columns: 1, base: 0, gap: 0, start: 0, end: 12 };

/** Finds out which items of a long list are near enough to be seen to be worth drawing. */
export function useWindowedRows(
  list: RefObject<HTMLElement | null>,
  layout: "grid" | "list",
  count: number,
  findScroller: (list: HTMLElement) => HTMLElement | null = scrollerOf,
): WindowedRows {
  const [rows, setRows] = useState(firstPaint);
  const scrollTo = useRef<number>(undefined);
  const seen = useRef({ layout, first: 0 });

  // Stands before the measuring, whose rows must be drawn before the view can move to them.
  useLayoutEffect(() => {
    if (scrollTo.current !== undefined && list.current)
      findScroller(list.current)?.scrollTo({ top: scrollTo.current });
    scrollTo.current = undefined;
  });

  useLayoutEffect(() => {
    const listElement = list.current;
    const scrollElement = listElement && findScroller(listElement);
    if (!listElement || !scrollElement) return undefined;
    let known: Rows | undefined;
    const measure = (): void => {
      const next = measureRows(listElement, scrollElement, layout, count);
      if (!next) return;
      if (known && (known.columns !== next.columns || known.base !== next.base))
        scrollTo.current = keepInPlace(listElement, scrollElement, known, next);
      // Cards and table rows differ in height: what stood at the top stands there again.
      if (seen.current.layout !== layout)
        scrollTo.current = topOf(listElement, scrollElement) + rowTop(next, seen.current.first);
      else seen.current.first = firstInView(listElement, scrollElement, next);
      seen.current.layout = layout;
      known = next;
      setRows((before) => (isSame(before, next) ? before : next));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(scrollElement);
    scrollElement.addEventListener("scroll", measure, { passive: true });
    return () => {
      observer.disconnect();
      scrollElement.removeEventListener("scroll", measure);
    };
  }, [list, layout, count, findScroller]);

  return drawnItems(rows, count);
}

/** What scrolls around a list. It is looked up, as a ref to it isn't set yet when the list first shows. */
export function scrollerOf(list: HTMLElement): HTMLElement | null {
  return list.closest<HTMLElement>(".library-results");
}

/** Where the top of an item's row lies in its list. */
export function rowTop({ columns, base, gap }: Rows, index: number): number {
  return Math.floor(index / columns) * (base + gap);
}

function firstInView(list: HTMLElement, scroller: HTMLElement, { columns, base, gap }: Rows): number {
  const passed = Math.max(0, scroller.scrollTop - topOf(list, scroller));
  return Math.floor(passed / (base + gap)) * columns;
}

function drawnItems(rows: Rows, count: number): WindowedRows {
  const { columns, base, gap } = rows;
  const all = Math.ceil(count / columns);
  const start = Math.min(rows.start, Math.max(0, all - 1));
  const end = Math.max(start + 1, Math.min(rows.end, all));
  return {
    columns,
    from: start * columns,
    to: Math.min(count, end * columns),
    before: start * (base + gap) - gap,
    after: (all - end) * (base + gap) - gap,
    rows,
  };
}

function measureRows(
  list: HTMLElement,
  scroller: HTMLElement,
  layout: "grid" | "list",
  count: number,
): Rows | undefined {
  const base = rowsOf(list)[0]?.getBoundingClientRect().height;
  if (!base || !scroller.clientHeight) return undefined;
  const style = getComputedStyle(list);
  const isGrid = layout === "grid";
  const columns = isGrid ? Math.max(1, style.gridTemplateColumns.split(" ").length) : 1;
  const gap = isGrid ? Number.parseFloat(style.rowGap) || 0 : 0;
  const last = Math.max(0, Math.ceil(count / columns) - 1);
  const top = scroller.scrollTop - topOf(list, scroller);
  const rowAt = (y: number): number => Math.min(last, Math.max(0, Math.floor(y / (base + gap))));
  const start = Math.floor(rowAt(top) / blockRows) * blockRows - spareRows;
  const end = Math.ceil((rowAt(top + scroller.clientHeight) + 1) / blockRows) * blockRows + spareRows;
  return { columns, base, gap, start: Math.max(0, start), end };
}

/** Where the list begins in what scrolls. */
export function topOf(list: HTMLElement, scroller: HTMLElement): number {
  const distance = list.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  return distance + scroller.scrollTop + (Number.parseFloat(getComputedStyle(list).paddingTop) || 0);
}

/** The scroll position at which the focused item, or else the first one in view, stays where it is. */
function keepInPlace(
  list: HTMLElement,
  scroller: HTMLElement,
  before: Rows,
  after: Rows,
): number | undefined {
  const items = rowsOf(list);
  const { top } = scroller.getBoundingClientRect();
  const anchor =
    items.find((item) => item.contains(document.activeElement)) ??
    items.find((item) => item.getBoundingClientRect().bottom > top);
  if (!anchor || before.base === 0) return undefined;
  const shownAt = anchor.getBoundingClientRect().top - top;
  return topOf(list, scroller) + rowTop(after, indexAt(anchor) ?? 0) - shownAt;
}

function isSame(one: Rows, other: Rows): boolean {
  return (Object.keys(one) as (keyof Rows)[]).every((key) => one[key] === other[key]);
}
