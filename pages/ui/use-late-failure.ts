import type { RefObject } from "react";
import { errorMessage } from "~/pages/api/errors.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { toast } from "./toast.tsx";

/**
 * Tells what didn’t happen to whoever has left its place on the screen meanwhile, wherever they are. A view that may be
 * hidden gives its element.
 */
export function useLateFailure(view?: RefObject<Element | null>): (what: string, error: unknown) => void {
  const isHere = useIsHere();
  return (what, error) => {
    const isInSight = isHere.current && (view?.current?.checkVisibility() ?? true);
    if (!isInSight) toast.error(what, { detail: errorMessage(error) });
  };
}
