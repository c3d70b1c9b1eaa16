import { type PointerEvent, useEffect, useRef } from "react";
import { markDragging } from "./dragging.ts";

interface Point {
  readonly x: number;
  readonly y: number;
}

interface BoxDrag<Start> {
  /** Screen pixels per pixel of the piece. */
  readonly scale: number;
  /** Gives what the drag begins with, or nothing to leave the press alone. */
  readonly onStart: (event: PointerEvent<HTMLElement>) => Start | undefined;
  /** `by` is in pixels of the piece. */
  readonly onMove: (start: Start, by: Point) => void;
  readonly onEnd: (start: Start, by: Point, isCancelled: boolean) => void;
}

/** Follows a pointer from its press to its release, wherever it goes. */
export function useBoxDrag<Start>({ scale, onStart, onMove, onEnd }: BoxDrag<Start>) {
  const drag = useRef<{ readonly start: Start; readonly from: Point }>(undefined);
  useEffect(() => () => markDragging(false), []);
  const shift = ({ clientX, clientY }: PointerEvent, from: Point): Point => ({
    x: (clientX - from.x) / scale,
    y: (clientY - from.y) / scale,
  });
  const end = (event: PointerEvent<HTMLElement>): void => {
    if (!drag.current) return;
    const { start, from } = drag.current;
    drag.current = undefined;
    markDragging(false);
    onEnd(start, shift(event, from), event.type !== "pointerup");
  };
  return {
    onPointerDown(event: PointerEvent<HTMLElement>): void {
      if (event.button !== 0 || !event.isPrimary) return;
      // Whatever became of the last drag, this press begins another.
      end(event);
      const start = onStart(event);
      if (start === undefined) return;
      markDragging(true);
      event.currentTarget.setPointerCapture(event.pointerId);
      drag.current = { start, from: { x: event.clientX, y: event.clientY } };
    },
    onPointerMove(event: PointerEvent<HTMLElement>): void {
      if (drag.current) onMove(drag.current.start, shift(event, drag.current.from));
    },
    onPointerUp: end,
    onPointerCancel: end,
    onLostPointerCapture: end,
  };
}
