import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { clamp } from "~/pages/base/clamp.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { rowsOf, scrollerOf } from "./item-attributes.ts";

interface WindowedRowsOptions {
  readonly layout: "grid" | "list";
  /** Of all items, as they are shown. */
  readonly ids: readonly string[];
  /** The one that the person is on keeps its height on screen while the list changes its shape. */
  readonly current: string;
  /** What is listed. Whoever comes back to it finds it as they left it. */
  readonly place?: string;
  readonly findScroller?: (list: HTMLElement) => HTMLElement | null;
}

/** How the items lie. */
interface Shape {
  readonly columns: number;
  /** The height of a row, and what lies between two. */
  readonly base: number;
  readonly gap: number;
}

interface Rows extends Shape {
  readonly start: number;
  readonly end: number;
  /** Where to scroll as soon as they are drawn. */
  readonly scrollTop?: number | undefined;
}

/** The list as the person sees it. */
interface View extends Shape {
  readonly layout: "grid" | "list";
  readonly ids: readonly string[];
  /** Where the list begins in what scrolls. */
  readonly top: number;
  /** How much of the upper edge a table's header covers, and the height of the rest. */
  readonly cover: number;
  readonly room: number;
  readonly scrollTop: number;
}

export interface WindowedRows {
  readonly columns: number;
  /** The items to draw. */
  readonly from: number;
  readonly to: number;
  /** The height of what isn't drawn on either side. */
  readonly before: number;
  readonly after: number;
  /** Brings an item into view, if it isn't. Gives false while nothing is drawn yet. */
  readonly show: (index: number, at?: "edge" | "middle") => boolean;
}

/** The list that was left last, as the person saw it. */
let left: { readonly place: string; readonly view: View; readonly first: string } | undefined;

const blockRows = 3;
const spareRows = 6;
const firstPaint: Rows = { columns: 1, base: 0, gap: 0, start: 0, end: 12 };

/**
 * Finds out which items of a long list are near enough to be seen to be worth drawing. Whatever comes, goes or changes
 * its size, what the person looks at stays where it is.
 */
export function useWindowedRows(
  list: RefObject<HTMLElement | null>,
  { layout, ids, current, place = "", findScroller = scrollerOf }: WindowedRowsOptions,
): WindowedRows {
  const [rows, setRows] = useState(firstPaint);
  const seen = useRef<View>(undefined);
  /** The first item in view since the person has scrolled. */
  const first = useRef("");
  const latest = useLatest(current);

  useLayoutEffect(() => {
    if (rows.scrollTop !== undefined && list.current)
      findScroller(list.current)?.scrollTo({ top: rows.scrollTop });
  }, [rows, list, findScroller]);

  useLayoutEffect(() => {
    const element = list.current;
    const scroller = element && findScroller(element);
    if (!element || !scroller) return undefined;
    if (left?.place === place) {
      seen.current ??= left.view;
      first.current ||= left.first;
    }
    const measure = (isBack = false): Rows | undefined => {
      const now = viewOf(element, scroller, layout, ids);
      if (!now) return undefined;
      const before = seen.current;
      const scrollTop = before && placeAfter(before, now, latest.current, first.current, isBack);
      const view = { ...now, scrollTop: scrollTop ?? now.scrollTop };
      seen.current = view;
      // Not when the list itself has scrolled: by and by, what the person looks at would drift away.
      const hasScrolled = !before || Math.abs(before.scrollTop - view.scrollTop) > 1;
      if (scrollTop === undefined && (hasScrolled || !ids.includes(first.current)))
        first.current = ids[firstInView(view)] ?? "";
      return { ...rowsInView(view), scrollTop: scrollTop === now.scrollTop ? undefined : scrollTop };
    };
    const follow = (): void => {
      const next = measure();
      // Before the next frame, or the person would see it jump.
      if (next?.scrollTop !== undefined) flushSync(() => setRows(next));
      else if (next) setRows((before) => (isSame(before, next) ? before : next));
    };
    const next = measure(left?.place === place);
    if (next) setRows((before) => (isSame(before, next) ? before : next));
    const observer = new ResizeObserver(follow);
    observer.observe(scroller);
    scroller.addEventListener("scroll", follow, { passive: true });
    return () => {
      observer.disconnect();
      scroller.removeEventListener("scroll", follow);
      if (place && seen.current) left = { place, view: seen.current, first: first.current };
    };
  }, [list, layout, ids, place, latest, findScroller]);

  const show = useCallback(
    (index: number, at: "edge" | "middle" = "edge"): boolean => {
      const scroller = list.current && findScroller(list.current);
      const view = scroller && viewOf(list.current!, scroller, layout, ids);
      if (!view) return false;
      const height = heightOf(view, index);
      const lowest = view.room - view.base;
      if (height >= 0 && height <= lowest) return true;
      const next = at === "middle" ? lowest / 2 : height < 0 ? 0 : lowest;
      scroller.scrollTo({ top: scrollTopFor(view, index, next) });
      return true;
    },
    [list, layout, ids, findScroller],
  );
  return { ...drawnItems(rows, ids.length), show };
}

function viewOf(
  list: HTMLElement,
  scroller: HTMLElement,
  layout: "grid" | "list",
  ids: readonly string[],
): View | undefined {
  const base = rowsOf(list)[0]?.getBoundingClientRect().height;
  if (!base || !scroller.clientHeight) return undefined;
  const style = getComputedStyle(list);
  const isGrid = layout === "grid";
  const distance = list.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  const cover = list.closest("table")?.tHead?.offsetHeight ?? 0;
  return {
    layout,
    ids,
    columns: isGrid ? Math.max(1, style.gridTemplateColumns.split(" ").length) : 1,
    base,
    gap: isGrid ? Number.parseFloat(style.rowGap) || 0 : 0,
    top: distance + scroller.scrollTop + (Number.parseFloat(style.paddingTop) || 0),
    cover,
    room: scroller.clientHeight - cover,
    scrollTop: scroller.scrollTop,
  };
}

/** The scroll position that brings an item to a height on screen, below whatever covers the upper edge. */
function scrollTopFor(view: View, index: number, height: number): number {
  const row = Math.floor(index / view.columns);
  return view.top + row * (view.base + view.gap) - view.cover - height;
}

function heightOf(view: View, index: number): number {
  return scrollTopFor(view, index, 0) - view.scrollTop;
}

function firstInView(view: View): number {
  const passed = Math.max(0, view.scrollTop + view.cover - view.top);
  return Math.floor(passed / (view.base + view.gap)) * view.columns;
}

/** The scroll position at which the person sees what they saw before the list has changed; nothing if it hasn't. */
function placeAfter(
  before: View,
  now: View,
  current: string,
  first: string,
  isBack: boolean,
): number | undefined {
  const hasLayout = before.layout === now.layout;
  const hasShape = hasLayout && before.columns === now.columns && before.base === now.base;
  // A list that has just come back isn't scrolled to its place yet.
  if (hasShape && before.ids === now.ids && !isBack) return undefined;
  // What arrives while the person stands at the very top shows there.
  if (hasShape && before.scrollTop <= 0) return undefined;
  const currentHeight = heightOf(before, before.ids.indexOf(current));
  const isCurrentSeen =
    before.ids.includes(current) && currentHeight > -before.base && currentHeight < before.room;
  const kept = !hasShape && isCurrentSeen ? current : first;
  const was = before.ids.indexOf(kept);
  const is = now.ids.indexOf(kept);
  if (was < 0 || is < 0) return undefined;
  const height = heightOf(before, was);
  // As long as less than a row has gone before it, its row stays where it is.
  const index = hasShape && is < was ? Math.ceil(is / now.columns) * now.columns : is;
  if (hasLayout) return Math.max(0, scrollTopFor(now, index, height));
  const scrollTop = scrollTopFor(now, index, Math.max(0, height));
  // Cards have more room above them than rows: the first ones show with it.
  return scrollTop <= scrollTopFor(now, 0, 0) ? 0 : scrollTop;
}

function rowsInView(view: View): Rows {
  const { columns, base, gap, room, ids } = view;
  const last = Math.max(0, Math.ceil(ids.length / columns) - 1);
  const top = view.scrollTop + view.cover - view.top;
  const rowAt = (y: number): number => clamp(Math.floor(y / (base + gap)), 0, last);
  const start = Math.floor(rowAt(top) / blockRows) * blockRows - spareRows;
  const end = Math.ceil((rowAt(top + room) + 1) / blockRows) * blockRows + spareRows;
  return { columns, base, gap, start: Math.max(0, start), end };
}

function drawnItems(rows: Rows, count: number): Omit<WindowedRows, "show"> {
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
  };
}

function isSame(one: Rows, other: Rows): boolean {
  const keys = ["columns", "base", "gap", "start", "end", "scrollTop"] as const;
  return keys.every((key) => one[key] === other[key]);
}
