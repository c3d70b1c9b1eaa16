import { clamp } from "~/pages/base/clamp.ts";
import { pushCancelHandler } from "~/pages/base/shortcuts/dispatch.ts";
import { isOnItem, itemsIn } from "./item-attributes.ts";
import type { SelectMode } from "./selection.ts";

type Apply = (ids: readonly string[]) => void;

const startPx = 4;
const edgePx = 32;
const mostSpeedPx = 64;

/**
 * Selects what a band covers that the person draws with the mouse. `start` gives what takes the ids under the band;
 * a press without a drag gives it none.
 */
export function startMarquee(
  event: PointerEvent,
  scroller: HTMLElement,
  band: HTMLElement,
  start: (mode: SelectMode) => Apply,
): void {
  const { target, pointerId } = event;
  if (event.button !== 0 || !(target instanceof Element) || !scroller.contains(target)) return;
  if (target.closest("button, a, input, tr") || isOnItem(target)) return;
  const apply = start(event.shiftKey ? "add" : event.metaKey || event.ctrlKey ? "toggle" : "replace");
  const end = new AbortController();
  const { signal } = end;
  if (event.pointerType !== "mouse") {
    const isOwn = (other: PointerEvent): boolean => other.pointerId === pointerId;
    window.addEventListener("pointerup", (other) => isOwn(other) && (apply([]), end.abort()), { signal });
    window.addEventListener("pointercancel", (other) => isOwn(other) && end.abort(), { signal });
    return;
  }

  event.preventDefault();
  scroller.setPointerCapture(pointerId);
  const box = scroller.getBoundingClientRect();
  const inContent = ({ x, y }: Point): Point => ({
    x: clamp(x - box.left + scroller.scrollLeft, 0, scroller.scrollWidth),
    y: clamp(y - box.top + scroller.scrollTop, 0, scroller.scrollHeight),
  });
  const from = inContent(event);
  const items = new Map<string, Area>();
  let pointer: Point = { x: event.x, y: event.y };
  let hasStarted = false;
  let isMeasured = false;
  /** What was applied last. */
  let hits: readonly string[] | undefined;
  let frame = 0;

  const measure = (): void => {
    isMeasured = true;
    // Rows that have scrolled away are gone from the page, but stay under the band.
    for (const [id, element] of itemsIn(scroller)) {
      const { left, top, right, bottom } = element.getBoundingClientRect();
      const dx = scroller.scrollLeft - box.left;
      const dy = scroller.scrollTop - box.top;
      items.set(id, {
        left: left + dx,
        top: top + dy,
        right: right + dx,
        bottom: bottom + dy,
      });
    }
  };
  const update = (): void => {
    const to = inContent(pointer);
    const area = areaBetween(from, to);
    hasStarted ||= area.right - area.left >= startPx || area.bottom - area.top >= startPx;
    if (!hasStarted) return;
    if (!isMeasured) measure();
    const next = [...items].filter(([, item]) => overlaps(area, item)).map(([id]) => id);
    if (next.join("\n") !== hits?.join("\n")) apply(next);
    hits = next;
    band.style.translate = `${area.left}px ${area.top}px`;
    band.style.width = `${area.right - area.left}px`;
    band.style.height = `${area.bottom - area.top}px`;
    band.toggleAttribute("data-active", true);
  };
  const draw = (): void => {
    frame = 0;
    const before = scroller.scrollTop;
    if (hasStarted) scroller.scrollTop += scrollStep(pointer.y, scroller.getBoundingClientRect());
    update();
    if (scroller.scrollTop !== before) request();
  };
  const request = (): void => {
    frame ||= requestAnimationFrame(draw);
  };

  const observer = new MutationObserver(() => {
    isMeasured = false;
  });
  observer.observe(scroller, { childList: true, subtree: true });
  const stop = (): void => end.abort();
  const removeCancel = pushCancelHandler(() => {
    stop();
    apply([]);
  });
  signal.addEventListener("abort", () => {
    cancelAnimationFrame(frame);
    observer.disconnect();
    removeCancel();
    band.removeAttribute("data-active");
    if (scroller.hasPointerCapture(pointerId)) scroller.releasePointerCapture(pointerId);
  });
  const follow = ({ x, y }: PointerEvent): void => {
    pointer = { x, y };
    request();
  };
  scroller.addEventListener("pointermove", follow, { signal });
  window.addEventListener("scroll", request, { signal, capture: true });
  scroller.addEventListener(
    "pointerup",
    ({ x, y }) => {
      pointer = { x, y };
      update();
      stop();
      if (!hasStarted) apply([]);
    },
    { signal },
  );
  scroller.addEventListener("pointercancel", stop, { signal });
  scroller.addEventListener("lostpointercapture", stop, { signal });
  window.addEventListener("blur", stop, { signal });
}

interface Point {
  readonly x: number;
  readonly y: number;
}

interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

function areaBetween(one: Point, other: Point): Area {
  return {
    left: Math.min(one.x, other.x),
    top: Math.min(one.y, other.y),
    right: Math.max(one.x, other.x),
    bottom: Math.max(one.y, other.y),
  };
}

function overlaps(one: Area, other: Area): boolean {
  return one.left < other.right && one.right > other.left && one.top < other.bottom && one.bottom > other.top;
}

/** How far to scroll while the pointer is near an edge, or beyond it. */
function scrollStep(y: number, { top, bottom }: DOMRect): number {
  const below = y - (bottom - edgePx);
  const above = top + edgePx - y;
  if (below > 0) return Math.ceil(Math.min(below, mostSpeedPx) / 2);
  return above > 0 ? -Math.ceil(Math.min(above, mostSpeedPx) / 2) : 0;
}
