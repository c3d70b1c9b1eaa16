import type { FramePlace, FrameState } from "../protocol/messages.ts";

export type FrameViewport = Pick<FrameState, "visibleHeight" | "width" | "size" | "pointer">;

const leastHeight = 200;
const shortHeight = 520;
const compactWidth = 600;
const inlineMargin = 24;

export const coarsePointerQuery = "(pointer: coarse)";

/** What a page needs to know of the area in which the person sees it. */
export function frameViewport(element: HTMLElement, place: FramePlace, expanded: boolean): FrameViewport {
  const height = expanded
    ? element.clientHeight || Math.min(560, innerHeight * 0.7)
    : frameRoomHeight(element, place);
  const width = element.clientWidth || Math.min(innerWidth, 720);
  return {
    visibleHeight: Math.max(leastHeight, Math.round(height)),
    width: Math.round(width),
    size: height < shortHeight ? "short" : width < compactWidth ? "compact" : "regular",
    pointer: matchMedia(coarsePointerQuery).matches ? "coarse" : "fine",
  };
}

/** The height that a page may take before it has to be scrolled. */
function frameRoomHeight(element: HTMLElement, place: FramePlace): number {
  const container = frameScrollContainer(element);
  if (container) return container.clientHeight - (place === "inline" ? inlineMargin : 0);
  return innerHeight - (place === "inline" ? 220 : 80);
}

export function frameScrollContainer(element: HTMLElement): HTMLElement | null {
  return element.closest<HTMLElement>("[data-ui-scroll], [role=log]");
}
