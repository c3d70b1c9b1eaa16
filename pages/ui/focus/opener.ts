import type { Dialog } from "@base-ui/react/dialog";
import { type ComponentProps, useLayoutEffect, useRef } from "react";
import { partsAround, tellOfLostFocus } from "./lost-focus.ts";

interface Opener {
  /** What had the focus, the popup around it, what had opened that one, and so on. */
  readonly way: readonly HTMLElement[];
  /** All that lies around the last of them, the nearest first. */
  readonly around: readonly Element[];
}

type FinalFocus = ComponentProps<typeof Dialog.Popup>["finalFocus"];

const openers = new WeakMap<Element, Opener>();

/** Remembers what has opened a popup, for the dialogs that open from there. It is the popup's `ref`. */
export function noteOpener(popup: HTMLElement | null): void {
  if (popup && !openers.has(popup)) openers.set(popup, currentOpener());
}

/**
 * Gives the focus back to what opened a menu. The library would give it to the first button in that, where it is a list
 * or another part of the page.
 */
export function useMenuFocus() {
  const popup = useRef<HTMLElement>(undefined);
  return {
    ref(element: HTMLElement | null): void {
      noteOpener(element);
      popup.current = element ?? popup.current;
    },
    finalFocus(closedBy: string): boolean {
      const opener = popup.current && openers.get(popup.current);
      // Assistive technology may press a trigger that hasn't the focus. The library knows which one it was.
      if (!opener || opener.way[0] === document.body) return true;
      giveFocusBack(opener, closedBy);
      return false;
    },
  };
}

/**
 * Gives the focus back to what opened a dialog, unless it has moved on or `finalFocus` names another place. By itself
 * the dialog library gives it to the last thing that had it and is still there, whatever that does.
 */
export function useReturningFocus(isOpen: boolean, finalFocus: FinalFocus) {
  const opener = useRef<Opener>(undefined);
  useLayoutEffect(() => {
    // Before the dialog shows, as a field in it may take the focus at once.
    if (isOpen) opener.current = currentOpener();
  }, [isOpen]);
  return {
    ref(element: HTMLElement | null): void {
      if (element && opener.current) openers.set(element, opener.current);
    },
    finalFocus(closedBy: string): HTMLElement | false {
      const named = typeof finalFocus === "function" ? finalFocus(closedBy as "keyboard") : finalFocus;
      const element = typeof named === "object" && named && "current" in named ? named.current : named;
      const isNamed = element instanceof HTMLElement;
      // The library would pass it on to the first button in a list or another part of the page.
      if (element === false || (isNamed && element.getAttribute("tabindex") !== "-1")) return element;
      if (isNamed) queueMicrotask(() => element.focus({ preventScroll: true }));
      else giveFocusBack(opener.current, closedBy);
      return false;
    },
  };
}

function currentOpener(): Opener {
  const focused = document.activeElement as HTMLElement;
  const around = partsAround(focused);
  const popup = around.find((element) => openers.has(element)) as HTMLElement | undefined;
  if (!popup) return { way: [focused], around };
  const before = openers.get(popup)!;
  return { way: [focused, popup, ...before.way], around: before.around };
}

/** As soon as the popup has gone, unless the focus has moved on. When what opened it is gone, too, the part around hears. */
function giveFocusBack(opener: Opener | undefined, closedBy: string): void {
  const options = { preventScroll: true, focusVisible: closedBy === "keyboard" };
  queueMicrotask(() => {
    if (!opener || document.activeElement !== document.body) return;
    for (const element of opener.way) {
      // A menu that fades away could still take it.
      if (element === document.body || element.closest("[data-closed]")) continue;
      element.focus(options);
      if (document.activeElement === element) return;
    }
    tellOfLostFocus(opener.around);
  });
}
