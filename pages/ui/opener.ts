import type { Dialog } from "@base-ui/react/dialog";
import { type ComponentProps, useLayoutEffect, useRef } from "react";
import { lostFocusEvent } from "./lost-focus.ts";

interface Opener {
  /** What had the focus, the popup around it, what had opened that one, and so on. */
  readonly way: readonly HTMLElement[];
  /** All that lies around the last of them, the nearest first. */
  readonly around: readonly Element[];
}

type FinalFocus = ComponentProps<typeof Dialog.Popup>["finalFocus"];

const openers = new WeakMap<Element, Opener>();

/** The `ref` of a menu: it remembers what has opened it, for the dialogs that open from there. */
export function noteOpener(popup: HTMLElement | null): void {
  if (popup && !openers.has(popup)) openers.set(popup, currentOpener());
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
      queueMicrotask(() => {
        const options = { preventScroll: true, focusVisible: closedBy === "keyboard" };
        if (isNamed) element.focus(options);
        else if (opener.current && document.activeElement === document.body)
          giveFocusBack(opener.current, options);
      });
      return false;
    },
  };
}

function currentOpener(): Opener {
  const focused = document.activeElement as HTMLElement;
  const around: Element[] = [];
  for (let at = focused.parentElement; at; at = at.parentElement) around.push(at);
  const popup = around.find((element) => openers.has(element)) as HTMLElement | undefined;
  if (!popup) return { way: [focused], around };
  const before = openers.get(popup)!;
  return { way: [focused, popup, ...before.way], around: before.around };
}

/** When what opened a dialog is gone, the part of the page around it hears of it. */
function giveFocusBack({ way, around }: Opener, options: FocusOptions): void {
  for (const element of way) {
    // A menu that fades away could still take it.
    if (element === document.body || element.closest("[data-closed]")) continue;
    element.focus(options);
    if (document.activeElement === element) return;
  }
  around.find((element) => element.isConnected)?.dispatchEvent(new Event(lostFocusEvent, { bubbles: true }));
}
