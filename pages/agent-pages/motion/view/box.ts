import { clamp } from "~/pages/base/clamp.ts";
import type { Rect } from "../data/notes-document.ts";

/** In the piece's own pixels. */
export interface Size {
  readonly width: number;
  readonly height: number;
}

export type Corner = "nw" | "ne" | "sw" | "se";

interface Shift {
  readonly x: number;
  readonly y: number;
}

const leastSide = 12;

export function clampBox({ x, y, w, h }: Rect, { width, height }: Size): Rect {
  const [wide, high] = [clamp(w, leastSide, width), clamp(h, leastSide, height)];
  return { x: clamp(x, 0, width - wide), y: clamp(y, 0, height - high), w: wide, h: high };
}

/** For somebody who draws with the keyboard. */
export function defaultBox({ width, height }: Size): Rect {
  return { x: 0.3 * width, y: 0.3 * height, w: 0.4 * width, h: 0.4 * height };
}

/** The box between two points, whichever comes first. */
export function boxBetween(from: Shift, to: Shift): Rect {
  return {
    x: Math.min(from.x, to.x),
    y: Math.min(from.y, to.y),
    w: Math.abs(to.x - from.x),
    h: Math.abs(to.y - from.y),
  };
}

/** Drags the whole box, or one of its corners past the others if need be. */
export function draggedBox({ x, y, w, h }: Rect, corner: Corner | undefined, by: Shift, piece: Size): Rect {
  if (!corner) return clampBox({ x: x + by.x, y: y + by.y, w, h }, piece);
  const [left, right] = corner.endsWith("w") ? [x + by.x, x + w] : [x, x + w + by.x];
  const [top, bottom] = corner.startsWith("n") ? [y + by.y, y + h] : [y, y + h + by.y];
  return clampBox(boxBetween({ x: left, y: top }, { x: right, y: bottom }), piece);
}
