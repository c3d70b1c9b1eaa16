import { clamp } from "~/pages/base/clamp.ts";
import { positionIn, type ZoomSurface } from "./zoom-surface.ts";

const lineHeight = 8;
const pageHeight = 24;
const mostPerTurn = 20;
/** Trackpads that tell of a pinch as a wheel tell of it as a gesture, too. */
const wheelGuardMs = 200;

/** Pinches of a trackpad, as some browsers report them. */
type GestureEvent = UIEvent & { readonly scale: number; readonly clientX: number; readonly clientY: number };

/** Zooms with the wheel while Ctrl or Meta is held, which is also how a trackpad's pinch arrives. */
export function followZoomWheel(surface: ZoomSurface, touches: () => number): () => void {
  const { stage } = surface;
  let wheeledAt = -Infinity;
  let startZoom: number | undefined;

  function zoomAt(event: { readonly clientX: number; readonly clientY: number }, zoom: number): void {
    surface.halt();
    const position = positionIn(surface, event);
    surface.zoomAbout(zoom, surface.pointAt(position), position);
  }

  function onWheel(event: WheelEvent): void {
    if (!surface.isReady() || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    wheeledAt = event.timeStamp;
    zoomAt(event, surface.zoom() * wheelZoom(event));
  }

  function onGesture(event: GestureEvent): void {
    event.preventDefault();
    if (event.type === "gestureend") startZoom = undefined;
    // Only for trackpads: two fingers on a touch screen are handled as pointers.
    else if (event.type === "gesturestart") startZoom = touches() < 2 ? surface.zoom() : undefined;
    else if (startZoom !== undefined && surface.isReady() && event.timeStamp - wheeledAt >= wheelGuardMs)
      zoomAt(event, startZoom * event.scale);
  }

  const gestures = ["gesturestart", "gesturechange", "gestureend"];
  stage.addEventListener("wheel", onWheel, { passive: false });
  for (const type of gestures) stage.addEventListener(type, onGesture as EventListener);
  return () => {
    stage.removeEventListener("wheel", onWheel);
    for (const type of gestures) stage.removeEventListener(type, onGesture as EventListener);
  };
}

/** By how much a turn of the wheel zooms. */
export function wheelZoom({ deltaY, deltaMode }: WheelEvent): number {
  const unit = [1, lineHeight, pageHeight][deltaMode] ?? 1;
  return Math.exp(-0.01 * clamp(deltaY * unit, -mostPerTurn, mostPerTurn));
}
