import { motionPieceLimits } from "../../protocol/limits.ts";
import type { Scene } from "./piece.ts";

interface Rect {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

interface PointedElement {
  readonly id: string;
  readonly name: string;
  readonly seg: string;
  readonly kind: string;
  readonly rect: Rect;
}

/** The element of a scene that was pointed at: whatever has an id can be spoken about. */
export function elementAt(target: EventTarget | null, scene: Scene): PointedElement | null {
  const found = target instanceof Element ? target.closest("[id]") : null;
  if (!found || !isNamed(found) || found === scene.element || !scene.element.contains(found)) return null;
  const { name, kind } = (found as HTMLElement | SVGElement).dataset;
  const text = found.textContent.trim().replace(/\s+/g, " ");
  return {
    id: found.id,
    name: (name ?? (text || found.id)).slice(0, motionPieceLimits.name),
    seg: scene.seg,
    kind: (kind ?? kindOf(found, text)).slice(0, motionPieceLimits.kind),
    rect: rectOf(found),
  };
}

/** The ids of what lies in a rectangle for the most part. */
export function elementsInside({ x, y, w, h }: Rect, scene: Scene): readonly string[] {
  return [...scene.element.querySelectorAll("[id]")]
    .filter((element) => {
      const own = rectOf(element);
      const across = Math.min(own.x + own.w, x + w) - Math.max(own.x, x);
      const down = Math.min(own.y + own.h, y + h) - Math.max(own.y, y);
      return isNamed(element) && across > 0 && down > 0 && across * down >= (own.w * own.h) / 2;
    })
    .map(({ id }) => id);
}

/** In the piece's own pixels: its frame is as large as the piece. */
export function rectOf(element: Element): Rect {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: left, y: top, w: width, h: height };
}

function isNamed({ id }: Element): boolean {
  return id.length > 0 && id.length <= motionPieceLimits.id;
}

function kindOf(element: Element, text: string): string {
  if (element.matches("canvas[data-clip]")) return "video";
  if (element.matches("img, svg, canvas, picture")) return "image";
  return text ? "text" : "shape";
}
