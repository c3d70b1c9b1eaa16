/*
 * Draws the box of a note over the picture and lets it be moved or sized by pointer or arrow keys.
 * Its rect is in pixels of the piece, and `scale` turns it into screen pixels for drawing. A drag
 * lives in local state and reaches the parent once, at its end; an arrow key reports at once.
 */
import { type KeyboardEvent, type Ref, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import type { Rect } from "../data/notes-document.ts";
import { clampBox, type Corner, draggedBox, type Size } from "./box.ts";
import { isSameRect } from "./selection.ts";
import { useBoxDrag } from "./use-box-drag.ts";

interface RegionBoxProps {
  readonly rect: Rect;
  readonly scale: number;
  readonly piece: Size;
  readonly onChange: (rect: Rect) => void;
  readonly ref: Ref<HTMLButtonElement>;
}

const corners: Readonly<Record<Corner, string>> = {
  nw: "-top-1.5 -left-1.5 cursor-nwse-resize",
  ne: "-top-1.5 -right-1.5 cursor-nesw-resize",
  sw: "-bottom-1.5 -left-1.5 cursor-nesw-resize",
  se: "-right-1.5 -bottom-1.5 cursor-nwse-resize",
};
/**
 * In pixels of the piece; holding Alt takes the finer step.
 */
const step = 20;
const fineStep = 2;

/** The box that a note is about, to be moved and sized. */
export function RegionBox({ rect, scale, piece, onChange, ref }: RegionBoxProps) {
  const [dragged, setDragged] = useState<Rect>();
  const listeners = useBoxDrag<{ readonly corner: Corner | undefined }>({
    scale,
    // A press on a handle names its corner; one on the box itself gives undefined.
    onStart: ({ target }) => ({ corner: (target as HTMLElement).dataset["corner"] as Corner | undefined }),
    // Each move is reckoned from `rect` and not from the last dragged box, so `by` has to be the
    // whole way since the press.
    onMove: ({ corner }, by) => setDragged(draggedBox(rect, corner, by, piece)),
    onEnd({ corner }, by) {
      const next = draggedBox(rect, corner, by, piece);
      setDragged(undefined);
      if (!isSameRect(next, rect)) onChange(next);
    },
  });
  const onKeyDown = (event: KeyboardEvent): void => {
    const direction = directions[event.key];
    if (!direction) return;
    // Keeps the arrows from scrolling the page and from reaching key handlers further up.
    event.preventDefault();
    event.stopPropagation();
    const by = event.altKey ? fineStep : step;
    const [x, y] = [direction[0] * by, direction[1] * by];
    const { w, h } = rect;
    // Shift leaves the top left corner in place: with ArrowRight, a box of 100 by 50 becomes 120
    // by 50 before clamping.
    const next = event.shiftKey ? { ...rect, w: w + x, h: h + y } : { ...rect, x: rect.x + x, y: rect.y + y };
    onChange(clampBox(next, piece));
  };
  const { x, y, w, h } = dragged ?? rect;
  return (
    <button
      ref={ref}
      type="button"
      aria-label="Box for this note. Arrows move it; Shift with arrows sizes it."
      onKeyDown={onKeyDown}
      {...listeners}
      style={{ left: x * scale, top: y * scale, width: w * scale, height: h * scale }}
      className="absolute cursor-move touch-none rounded-sm border-2 border-accent bg-accent/10"
    >
      {Object.entries(corners).map(([corner, place]) => (
        <span
          key={corner}
          data-corner={corner}
          className={cn("absolute size-3 rounded-full border-2 border-accent bg-white", place)}
        />
      ))}
    </button>
  );
}

const directions: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
