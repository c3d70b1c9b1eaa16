/*
 * Lets a person drag out a box over a picture and reports it in the piece's own pixels. Pointer
 * places are divided by the scale on the way in, and the preview is multiplied by it on the way
 * out. The preview shows the box as drawn; only the one given to onDrawn is fitted to the piece.
 */
import { useState } from "react";
import type { Rect } from "../data/notes-document.ts";
import { boxBetween, clampBox, type Size } from "./box.ts";
import { useBoxDrag } from "./use-box-drag.ts";

interface BoxLayerProps {
  readonly scale: number;
  readonly piece: Size;
  /** Nothing for a box that was given up, or is too small to be meant. */
  readonly onDrawn: (rect: Rect | undefined) => void;
}

/**
 * Measured on the screen: at a scale of 0.5 the shorter side must span 16 of the piece's pixels.
 */
const leastScreenPixels = 8;

/** Lies over the picture and takes a box. */
export function BoxLayer({ scale, piece, onDrawn }: BoxLayerProps) {
  const [drawn, setDrawn] = useState<Rect>();
  const listeners = useBoxDrag<{ readonly x: number; readonly y: number }>({
    scale,
    onStart({ currentTarget, clientX, clientY }) {
      const { left, top } = currentTarget.getBoundingClientRect();
      return { x: (clientX - left) / scale, y: (clientY - top) / scale };
    },
    onMove: (from, by) => setDrawn(boxBetween(from, { x: from.x + by.x, y: from.y + by.y })),
    onEnd(from, by, isCancelled) {
      setDrawn(undefined);
      const box = boxBetween(from, { x: from.x + by.x, y: from.y + by.y });
      const isMeant = !isCancelled && Math.min(box.w, box.h) * scale >= leastScreenPixels;
      // Cutting comes first because clampBox moves a box inside without narrowing it: one from -50
      // to 100 would become 150 wide instead of 100.
      onDrawn(isMeant ? clampBox(cutToPiece(box, piece), piece) : undefined);
    },
  });
  return (
    <div role="presentation" className="absolute inset-0 cursor-crosshair touch-none" {...listeners}>
      {drawn && (
        <span
          style={{
            left: drawn.x * scale,
            top: drawn.y * scale,
            width: drawn.w * scale,
            height: drawn.h * scale,
          }}
          className="absolute rounded-sm border-2 border-accent bg-accent/10"
        />
      )}
    </div>
  );
}

/** What was drawn over the edge counts as far as the piece goes. */
function cutToPiece({ x, y, w, h }: Rect, { width, height }: Size): Rect {
  // A box wholly outside gets a negative side here, which clampBox then raises to its least side.
  const [left, top] = [Math.max(0, x), Math.max(0, y)];
  return { x: left, y: top, w: Math.min(x + w, width) - left, h: Math.min(y + h, height) - top };
}
