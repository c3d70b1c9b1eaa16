/*
 * Turns pointer presses on a surface into areas, measured in fractions of its width and height. A
 * press keeps its point in a ref, moves update the box in state, and the release gives onMark the
 * area between both points; a cancel drops it.
 */
import { type PointerEvent, useRef, useState } from "react";
import { type NoteArea, rectFromPoints } from "./note-area.ts";

interface RectangleDrawing {
  readonly enabled: boolean;
  readonly onStart?: (() => void) | undefined;
  readonly onMark: (area: NoteArea) => void;
}

/** Lets a person press on a spot of a surface, or drag a box over it. */
export function useRectangleDrawing({ enabled, onStart, onMark }: RectangleDrawing) {
  const start = useRef<{ readonly x: number; readonly y: number }>(undefined);
  const [drawing, setDrawing] = useState<NoteArea>();
  const end = () => {
    start.current = undefined;
    setDrawing(undefined);
  };
  return {
    /** What is being drawn right now. */
    drawing: drawing?.width ? drawing : undefined,
    listeners: {
      onPointerDown: (event: PointerEvent<HTMLElement>) => {
        const isOnMark = (event.target as Element).closest("button") !== null;
        if (!enabled || event.button !== 0 || !event.isPrimary || isOnMark) return;
        // With the capture, moves and the release still arrive here when the pointer leaves the
        // surface.
        event.currentTarget.setPointerCapture(event.pointerId);
        start.current = pointOf(event);
        onStart?.();
      },
      onPointerMove: (event: PointerEvent<HTMLElement>) => {
        if (start.current) setDrawing(rectFromPoints(start.current, pointOf(event)));
      },
      onPointerUp: (event: PointerEvent<HTMLElement>) => {
        const from = start.current;
        // This clears the ref, so the starting point is read before it.
        end();
        if (from) onMark(rectFromPoints(from, pointOf(event)));
      },
      onPointerCancel: end,
    },
  };
}

function pointOf({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  // On a surface 400 pixels wide with its left edge at 100, a clientX of 300 gives 0.5.
  return { x: (clientX - left) / width, y: (clientY - top) / height };
}
