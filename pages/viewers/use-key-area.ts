import { type RefObject, useLayoutEffect, useRef } from "react";

/**
 * The part of the page whose keys a viewer takes: the nearest one around it that can have the focus, such as the
 * content of a dialog, or else the viewer itself.
 */
export function useKeyArea(viewer: RefObject<HTMLElement | null>): RefObject<HTMLElement | null> {
  const area = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    area.current = viewer.current?.parentElement?.closest<HTMLElement>("[tabindex]") ?? viewer.current;
  });
  return area;
}
