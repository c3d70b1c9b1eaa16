import { type RefObject, useCallback, useEffect, useRef } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { wheelZoom } from "../zoom/zoom-wheel.ts";

const zoomSteps = [0.5, 0.75, 1, 1.25, 1.5, 2, 3, 4] as const;
const [smallest] = zoomSteps;
export const largestZoom = zoomSteps.at(-1)!;

/** The step after a zoom that a wheel may have left between two of them. */
export function nextZoom(zoom: number, direction: "in" | "out"): number {
  const next =
    direction === "in"
      ? zoomSteps.find((step) => step > zoom * 1.01)
      : zoomSteps.findLast((step) => step < zoom * 0.99);
  return next ?? zoom;
}

interface PageZoom {
  readonly zoomIn: () => void;
  readonly zoomOut: () => void;
  readonly fit: () => void;
}

interface Point {
  readonly x: number;
  readonly y: number;
}

/**
 * Zooms a column of pages inside its scroller by the CSS variable `--zoom`, past React: a wheel turns many times a
 * second.
 */
export function usePageZoom(
  scroller: RefObject<HTMLElement | null>,
  column: RefObject<HTMLElement | null>,
): PageZoom {
  const zoom = useRef(1);
  const zoomTo = useCallback(
    (wanted: number, anchor?: Point) => {
      const next = clamp(wanted, smallest, largestZoom);
      if (next === zoom.current || !scroller.current || !column.current) return;
      zoom.current = next;
      keepPlace(scroller.current, column.current, anchor, () =>
        column.current?.style.setProperty("--zoom", String(next)),
      );
    },
    [scroller, column],
  );

  useEffect(() => {
    const element = scroller.current;
    const onWheel = (event: WheelEvent) => {
      if (!event.ctrlKey && !event.metaKey) return;
      event.preventDefault();
      zoomTo(zoom.current * wheelZoom(event), { x: event.clientX, y: event.clientY });
    };
    // React's own listener couldn't keep the page from scrolling.
    element?.addEventListener("wheel", onWheel, { passive: false });
    return () => element?.removeEventListener("wheel", onWheel);
  }, [scroller, zoomTo]);
  return {
    zoomIn: () => zoomTo(nextZoom(zoom.current, "in")),
    zoomOut: () => zoomTo(nextZoom(zoom.current, "out")),
    fit: () => zoomTo(1),
  };
}

/** Changes the size of the column so that what lies at the anchor stays there. */
function keepPlace(
  scroller: HTMLElement,
  column: HTMLElement,
  anchor: Point | undefined,
  change: () => void,
): void {
  const view = scroller.getBoundingClientRect();
  const { x, y } = anchor ?? { x: view.left + view.width / 2, y: view.top + view.height / 2 };
  const isThere = (page: Element) => {
    const { top, bottom } = page.getBoundingClientRect();
    return top <= y && y <= bottom;
  };
  const reference = [...column.querySelectorAll("canvas")].find(isThere) ?? column;
  const before = reference.getBoundingClientRect();
  change();
  const after = reference.getBoundingClientRect();
  const moved = (at: number, start: number, length: number, newStart: number, newLength: number) =>
    newStart + ((at - start) / (length || 1)) * newLength - at;
  scroller.scrollBy({
    left: moved(x, before.left, before.width, after.left, after.width),
    top: moved(y, before.top, before.height, after.top, after.height),
    behavior: "instant",
  });
}
