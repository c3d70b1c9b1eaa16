import { type RefObject, useEffect, useEffectEvent } from "react";

/** Says that what had the focus is gone, to the part of the page in which it was. */
export const lostFocusEvent = "lostfocus";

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

/** Whether an element can have the focus. */
export function isThere(element: Element): boolean {
  return element.checkVisibility() && !element.closest("[inert]");
}
