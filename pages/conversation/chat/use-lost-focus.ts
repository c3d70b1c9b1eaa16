import { type RefObject, useEffect, useEffectEvent } from "react";

/**
 * Hands the keys on when what has them in a part of the page goes away: a button that has done its work, a message that
 * is read while it is being rewritten, a question that is put away.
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
    element.addEventListener("focusout", leave);
    return () => element.removeEventListener("focusout", leave);
  }, [part]);
}

function isThere(element: Element): boolean {
  return element.checkVisibility() && !element.closest("[inert]");
}
