import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";
import type { Move } from "~/pages/repositories/moves.ts";
import { focusRow, indexAt, rowAt } from "./item-attributes.ts";

interface KeptFocusOptions {
  /** Of all rows, also of those that aren't drawn. */
  readonly ids: readonly string[];
  /** The last one that has got another id. */
  readonly renamed?: Move | undefined;
  /** Has the focus while the row isn't drawn. */
  readonly holderOf: (list: HTMLElement) => HTMLElement | null;
  /** Brings a row into view that has moved within the list. */
  readonly show: (index: number) => void;
}

/**
 * Keeps the keyboard's place in a list whose rows come and go. A row that is gone for good leaves its place to the
 * one that has taken it.
 */
export function useKeptFocus(
  list: RefObject<HTMLElement | null>,
  options: KeptFocusOptions,
): { readonly moveTo: (index: number) => void } {
  const kept = useRef<{ readonly id: string; readonly index: number }>(undefined);
  const latest = useRef(options);

  // Runs after every render: any of them may have taken the focused row from the page, or have brought it back.
  useLayoutEffect(() => {
    latest.current = options;
    const { ids, renamed, holderOf, show } = options;
    const holder = list.current && holderOf(list.current);
    const { activeElement } = document;
    if (!list.current || !kept.current || ids.length === 0) return;
    if (activeElement !== document.body && activeElement !== holder) return;
    const id = renamed?.from === kept.current.id ? renamed.to : kept.current.id;
    const found = ids.indexOf(id);
    const index = found < 0 ? Math.min(kept.current.index, ids.length - 1) : found;
    const hasMoved = id !== kept.current.id || index !== kept.current.index;
    kept.current = { id: ids[index]!, index };
    const row = rowAt(list.current, index);
    if (row) focusRow(row, { preventScroll: !hasMoved });
    else {
      holder?.focus({ preventScroll: true });
      if (hasMoved) show(index);
    }
  });

  const moveTo = (index: number): void => {
    const row = list.current && rowAt(list.current, index);
    if (row) {
      focusRow(row);
      return;
    }
    // The row isn't drawn yet. The effect above gives it the focus as soon as it is.
    kept.current = { id: options.ids[index] ?? "", index };
    if (list.current) options.holderOf(list.current)?.focus({ preventScroll: true });
    options.show(index);
  };

  useEffect(() => {
    /** A dialog or menu that a row has opened gives the focus back. */
    const isOver = (target: EventTarget | null): boolean =>
      target instanceof Element && target.closest("[role=dialog], [role=menu]") !== null;
    const note = ({ target }: Event): void => {
      const element = list.current;
      const isInside = target instanceof Node && element?.contains(target) === true;
      const index = isInside ? indexAt(target) : undefined;
      if (index !== undefined) kept.current = { id: latest.current.ids[index] ?? "", index };
      else if (!isOver(target) && !(element && target === latest.current.holderOf(element)))
        kept.current = undefined;
    };
    const press = (event: PointerEvent): void => {
      if (!isOver(event.target)) kept.current = undefined;
      // A press in the row that has the focus already causes no focus event.
      if (document.activeElement?.contains(event.target as Node)) note(event);
    };
    document.addEventListener("focusin", note);
    document.addEventListener("pointerdown", press, true);
    return () => {
      document.removeEventListener("focusin", note);
      document.removeEventListener("pointerdown", press, true);
    };
  }, [list]);

  return { moveTo };
}
