import { type Point, positionIn, type ZoomSurface } from "./zoom-surface.ts";

/** A press that moves less is a click. */
const dragThreshold = 6;
const controls = "button, a, [data-overlay]";

interface Drag {
  /** Where the pointer and the view were when it began. */
  readonly from: Point;
  readonly scroll: Point;
  readonly isMoving: boolean;
}

interface Pinch {
  readonly distance: number;
  readonly zoom: number;
  /** The picture's point between the fingers. */
  readonly point: Point;
}

interface ScrollbarDrag extends Omit<Drag, "isMoving"> {
  readonly pointerId: number;
  readonly axis: "x" | "y";
}

/** Moves the picture with the mouse, with one finger or with two, and its scrollbars. */
export function followPointers(surface: ZoomSurface): {
  readonly count: () => number;
  readonly stop: () => void;
} {
  const { stage, pan } = surface;
  /** Where each pressed pointer is, in the order in which they came. */
  const pressed = new Map<number, Point>();
  let drag: Drag | undefined;
  let pinch: Pinch | undefined;
  let scrollbar: ScrollbarDrag | undefined;

  const scroll = (): Point => ({ x: pan.scrollLeft, y: pan.scrollTop });

  function startPinch(): void {
    const [one, other] = [...pressed.values()] as [Point, Point];
    drag = undefined;
    pinch = {
      distance: distanceOf(one, other),
      zoom: surface.zoom(),
      point: surface.pointAt(middleOf(one, other)),
    };
  }

  function onDown(event: PointerEvent): void {
    const { target, pointerId } = event;
    if (!surface.isReady() || !(target instanceof Element)) return;
    if (target.closest(controls) || (event.pointerType === "mouse" && event.button !== 0)) return;
    surface.halt();
    const at = positionIn(surface, event);
    const axis = target.closest<HTMLElement>("[data-scrollbar]")?.dataset["scrollbar"];
    if (axis && pressed.size === 0) {
      stage.setPointerCapture(pointerId);
      scrollbar = { pointerId, axis: axis === "x" ? "x" : "y", from: at, scroll: scroll() };
      return;
    }
    if (scrollbar || (pressed.size === 0 && !pan.contains(target))) return;
    stage.setPointerCapture(pointerId);
    pressed.set(pointerId, at);
    if (pressed.size === 1) drag = { from: at, scroll: scroll(), isMoving: false };
    else if (pressed.size === 2) startPinch();
  }

  function onMove(event: PointerEvent): void {
    const at = positionIn(surface, event);
    if (scrollbar?.pointerId === event.pointerId) {
      if (scrollbar.axis === "x")
        pan.scrollLeft =
          scrollbar.scroll.x + ((at.x - scrollbar.from.x) * pan.scrollWidth) / Math.max(1, pan.clientWidth);
      else
        pan.scrollTop =
          scrollbar.scroll.y + ((at.y - scrollbar.from.y) * pan.scrollHeight) / Math.max(1, pan.clientHeight);
      return;
    }
    if (!pressed.has(event.pointerId)) return;
    pressed.set(event.pointerId, at);
    if (pinch) {
      const [one, other] = [...pressed.values()] as [Point, Point];
      const zoom = (pinch.zoom * distanceOf(one, other)) / pinch.distance;
      surface.zoomAbout(zoom, pinch.point, middleOf(one, other));
    } else if (drag?.isMoving) {
      pan.scrollLeft = drag.scroll.x - (at.x - drag.from.x);
      pan.scrollTop = drag.scroll.y - (at.y - drag.from.y);
    } else if (drag && surface.isPannable() && distanceOf(drag.from, at) > dragThreshold) startMoving(at);
  }

  /** From here on, so that the picture doesn't jump by the threshold. */
  function startMoving(from: Point): void {
    drag = { from, scroll: scroll(), isMoving: true };
    stage.toggleAttribute("data-dragging", true);
  }

  function onUp({ pointerId }: PointerEvent): void {
    if (scrollbar?.pointerId === pointerId) scrollbar = undefined;
    if (!pressed.delete(pointerId)) return;
    pinch = undefined;
    const [rest] = pressed.values();
    if (pressed.size >= 2) startPinch();
    else if (rest) startMoving(rest);
    else {
      drag = undefined;
      stage.removeAttribute("data-dragging");
    }
  }

  const listeners = [
    ["pointerdown", onDown],
    ["pointermove", onMove],
    ["pointerup", onUp],
    ["pointercancel", onUp],
  ] as const;
  for (const [type, listener] of listeners) stage.addEventListener(type, listener);
  return {
    count: () => pressed.size,
    stop() {
      for (const [type, listener] of listeners) stage.removeEventListener(type, listener);
    },
  };
}

function distanceOf(one: Point, other: Point): number {
  return Math.max(1, Math.hypot(one.x - other.x, one.y - other.y));
}

function middleOf(one: Point, other: Point): Point {
  return { x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 };
}
