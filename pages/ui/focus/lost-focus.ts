import { type RefObject, useEffect, useEffectEvent } from "react";

const lostFocusEvent = "lostfocus";

/**
 * Hands the keys on when what has them in a part of the page goes away: a button that has done its work, a message that
 * is read while it is being rewritten, a file that is deleted from a dialog.
 */
export function useLostFocus(part: RefObject<HTMLElement | null>, take: () => void): void {
  const handOn = useEffectEvent(take);
  useEffect(() => {
    const element = part.current!;
    const leave = ({ target, relatedTarget }: FocusEvent): void => {
      if (relatedTarget) return;
      // By then it has left the page, and whatever took its place may have taken the focus.
      queueMicrotask(() => {
        if (document.activeElement === document.body && !isThere(target as Element)) handOn();
      });
    };
    // The part around this one hears of it, too.
    const lose = (): void => {
      if (document.activeElement === document.body) handOn();
    };
    element.addEventListener("focusout", leave);
    element.addEventListener(lostFocusEvent, lose);
    return () => {
      element.removeEventListener("focusout", leave);
      element.removeEventListener(lostFocusEvent, lose);
    };
  }, [part]);
}

/** All that lies around an element, the nearest first. */
export function partsAround(element: Element): readonly Element[] {
  const { parentElement } = element;
  return parentElement ? [parentElement, ...partsAround(parentElement)] : [];
}

/** Says that what had the focus is gone, to what is still there of the parts around it. */
export function tellOfLostFocus(around: readonly Element[]): void {
  const part = around.find(({ isConnected }) => isConnected);
  part?.dispatchEvent(new Event(lostFocusEvent, { bubbles: true }));
}

/** Whether an element can have the focus. */
export function isThere(element: Element): boolean {
  return element.checkVisibility() && !element.closest("[inert]");
}
