import { clamp } from "~/pages/base/clamp.ts";

/** What decides how far a picture can be zoomed. */
export interface ZoomRoom {
  /** The picture in its own pixels; 0 while unknown. */
  readonly width: number;
  readonly height: number;
  /** The element around it in CSS pixels. */
  readonly roomWidth: number;
  readonly roomHeight: number;
  /** Device pixels per CSS pixel. */
  readonly density: number;
}

export type ZoomMode = "fit" | "actual" | "free";

/** In percent of device pixels. */
const zoomSteps = [5, 10, 25, 100 / 3, 50, 200 / 3, 100, 150, 200, 300, 400, 600, 800] as const;
const sameZoom = 0.004;

/** The zoom at which the whole picture shows. A small one is magnified to two device pixels a pixel, no more. */
export function fitZoom({ width, height, roomWidth, roomHeight, density }: ZoomRoom): number {
  return width && height ? Math.min(roomWidth / width, roomHeight / height, 2 / density) : 1;
}

export function smallestZoom(room: ZoomRoom): number {
  return Math.min(fitZoom(room), zoomSteps[0] / 100 / room.density);
}

export function largestZoom(room: ZoomRoom): number {
  return Math.max(8 / room.density, fitZoom(room));
}

export function limitZoom(room: ZoomRoom, zoom: number): number {
  return clamp(zoom, smallestZoom(room), largestZoom(room));
}

export function isSameZoom(one: number, other: number): boolean {
  return Math.abs(one / other - 1) < sameZoom;
}

export function zoomMode(room: ZoomRoom, zoom: number): ZoomMode {
  if (isSameZoom(zoom, fitZoom(room))) return "fit";
  return isSameZoom(zoom, 1 / room.density) ? "actual" : "free";
}

/** The next round zoom in one direction, or the one that fits if that is nearer; none at the end. */
export function nextZoom(room: ZoomRoom, zoom: number, direction: 1 | -1): number | undefined {
  const [smallest, largest] = [smallestZoom(room), largestZoom(room)];
  const steps = [...zoomSteps.map((step) => step / 100 / room.density), fitZoom(room)]
    .filter((step) => step >= smallest * 0.999 && step <= largest * 1.001)
    .toSorted((one, other) => one - other);
  return direction > 0
    ? steps.find((step) => step > zoom * 1.01)
    : steps.findLast((step) => step < zoom * 0.99);
}

/** In device pixels: "7.5", "33", "100". */
export function zoomPercent({ density }: ZoomRoom, zoom: number): number {
  const percent = zoom * density * 100;
  return percent < 10 ? Math.round(percent * 10) / 10 : Math.round(percent);
}
