import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { useFinder, useFinderNow } from "./finder-context.ts";
import { type CurrentItem, idAfter } from "./finder-state.ts";
import { focusRow, indexAt, rowAt } from "./item-attributes.ts";

interface CurrentRowOptions {
  readonly part: CurrentItem["part"];
  /** Of all rows, also of those that aren't drawn. */
  readonly ids: readonly string[];
  /** Has the focus while the row isn't drawn. */
  readonly holderOf: (list: HTMLElement) => HTMLElement | null;
}

/**
 * Gives the focus to the row of the Finder's current item, as long as the keyboard is in the list. An item that goes
 * leaves its place to the next.
 */
export function useCurrentRow(list: RefObject<HTMLElement | null>, options: CurrentRowOptions): void {
  const { part, ids, holderOf } = options;
  const current = useFinder(({ state }) => state.current);
  const now = useFinderNow();
  const at = current.part === part ? ids.indexOf(current.id) : -1;
  const listed = useRef(ids);

  const settle = (): void => {
    const holder = list.current && holderOf(list.current);
    const { activeElement } = document;
    const isHere =
      activeElement === holder ||
      activeElement === now().element.current ||
      (holder?.contains(activeElement) && indexAt(activeElement) !== undefined);
    if (at < 0 || !isHere) return;
    const row = rowAt(list.current!, at);
    if (!row) holder?.focus({ preventScroll: true });
    else if (!row.contains(activeElement)) focusRow(row, { preventScroll: true });
  };
  // Runs after every render: any of them may have brought the row back.
  useLayoutEffect(settle);
  const hear = useEffectEvent((target: EventTarget | null): void => {
    const index = indexAt(target);
    if (index === undefined) settle();
    else now().moveTo({ part, id: ids[index] ?? "" });
  });
  useEffect(() => {
    const holder = list.current && holderOf(list.current);
    const focus = ({ target }: FocusEvent): void => hear(target);
    holder?.addEventListener("focusin", focus);
    return () => holder?.removeEventListener("focusin", focus);
  }, [list, holderOf]);

  useLayoutEffect(() => {
    const before = listed.current;
    listed.current = ids;
    if (at >= 0 || before === ids || !before.includes(current.id)) return;
    now().moveTo({ part, id: idAfter(current.id, before, ids) });
  }, [current, part, at, ids, now]);
}
