import { type RefObject, useLayoutEffect, useState } from "react";

interface TabRow {
  /** Of each tab, in pixels. */
  readonly widths: readonly number[];
  readonly gap: number;
  /** What the tabs and the menu of hidden ones share. */
  readonly room: number;
  readonly menuWidth: number;
  readonly active: number;
}

const noTabs: readonly string[] = [];
const menuWidthPx = 32;

/** Says which tabs don't fit into their row. They stay in it, unseen, so that their width can still be measured. */
export function useOverflowTabs(
  row: RefObject<HTMLElement | null>,
  strip: RefObject<HTMLElement | null>,
  tabs: readonly string[],
  active: string,
): readonly string[] {
  const [hidden, setHidden] = useState(noTabs);
  const hasHidden = hidden.length > 0;
  useLayoutEffect(() => {
    if (!row.current || !strip.current) return undefined;
    const around = row.current;
    const holder = strip.current;
    const measure = (): void => {
      const menu = hasHidden ? around.lastElementChild : undefined;
      const fitting = fittingTabs({
        widths: [...holder.children].map((tab) => tab.getBoundingClientRect().width),
        gap: Number.parseFloat(getComputedStyle(holder).columnGap) || 0,
        room: around.clientWidth,
        menuWidth: menu?.getBoundingClientRect().width ?? menuWidthPx,
        active: tabs.indexOf(active),
      });
      const next = tabs.filter((_, index) => !fitting.has(index));
      setHidden((before) => (before.join("\n") === next.join("\n") ? before : next));
    };
    measure();
    const observer = new ResizeObserver(measure);
    for (const element of [around, ...holder.children]) observer.observe(element);
    return () => observer.disconnect();
  }, [row, strip, tabs, active, hasHidden]);
  return hidden;
}

/** The first tabs that fit, and the active one in any case. */
export function fittingTabs({ widths, gap, room, menuWidth, active }: TabRow): ReadonlySet<number> {
  const needs = widths.map((width) => width + gap);
  const all = needs.reduce((sum, need) => sum + need, 0);
  if (all <= room + gap) return new Set(needs.keys());
  let left = room - menuWidth;
  let count = 0;
  while (count < needs.length && needs[count]! <= left) left -= needs[count++]!;
  const kept = [...needs.keys()].slice(0, count);
  if (active < count) return new Set(kept);
  left -= needs[active]!;
  while (left < 0 && kept.length > 0) left += needs[kept.pop()!]!;
  return new Set([...kept, active]);
}
