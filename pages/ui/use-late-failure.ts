import type { RefObject } from "react";
import { errorMessage } from "~/pages/api/errors.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { toast } from "./toast.tsx";

/** What a notice of one line takes. */
const noticePx = 48;

/**
 * Tells what didn’t happen to whoever doesn't see the notice of it: they have left its screen, or scrolled away from it.
 * `place` is where the notice stands, or what it stands above; it is there before the notice is.
 */
export function useLateFailure(place?: RefObject<Element | null>): (what: string, error: unknown) => void {
  const isHere = useIsHere();
  return (what, error) => {
    const isInSight = isHere.current && (!place || isTopInSight(place.current));
    if (!isInSight) toast.error(what, { detail: errorMessage(error) });
  };
}

function isTopInSight(element: Element | null): boolean {
  if (!element?.checkVisibility()) return false;
  const { top } = element.getBoundingClientRect();
  for (let around = element.parentElement; around; around = around.parentElement) {
    if (!/auto|scroll/.test(getComputedStyle(around).overflowY)) continue;
    const view = around.getBoundingClientRect();
    // What comes in above the first thing in view moves nothing, since the browser scrolls along.
    const hidden = Math.min(noticePx, around.scrollTop);
    if (top - hidden < view.top || top + noticePx > view.bottom) return false;
  }
  return true;
}
