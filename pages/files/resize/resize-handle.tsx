import { type KeyboardEvent, type PointerEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { cn } from "~/pages/ui/class-names.ts";

export interface ResizeLimits {
  readonly min: number;
  readonly max: number;
  /** Let go at this width or below, the panel collapses. */
  readonly collapse: number;
  /** The compact width that a drag below the minimum may reach; without one the panel never draws narrower. */
  readonly floor?: number;
}

interface ResizeHandleProps {
  /** Where the panel stands: one on the right widens when its handle moves left. */
  readonly side?: "left" | "right";
  readonly label: string;
  readonly className?: string;
  readonly width: () => number;
  readonly limits: () => ResizeLimits;
  /** Draws the panel at a width while it changes. */
  readonly apply: (width: number) => void;
  /** Keeps a width, or forgets the one kept before. */
  readonly onCommit: (width: number | undefined) => void;
  readonly onCollapse: () => void;
}

const stepPx = 16;
const longStepPx = 64;

/** Marks the document while any panel is being resized. */
const resizingMark = "data-resizing";

export function isResizing(): boolean {
  return document.documentElement.hasAttribute(resizingMark);
}

/** The edge of a panel, by which the person gives it another width. */
export function ResizeHandle({
  side = "right",
  label,
  className,
  width,
  limits,
  apply,
  onCommit,
  onCollapse,
}: ResizeHandleProps) {
  const [report, setReport] = useState<{
    readonly value: number;
    readonly min: number;
    readonly max: number;
  }>();
  const drag = useRef<{ readonly x: number; readonly width: number; last: number }>(undefined);
  const [isDragging, setDragging] = useState(false);
  useEffect(() => {
    if (!isDragging) return undefined;
    document.documentElement.setAttribute(resizingMark, "");
    return () => document.documentElement.removeAttribute(resizingMark);
  }, [isDragging]);

  const tell = (value: number) => {
    const { min, max } = limits();
    setReport({ value: Math.round(value), min: Math.min(min, value), max });
  };
  const measure = () => tell(width());
  const measureFirst = useEffectEvent(measure);
  useEffect(() => {
    // In the next frame, when the page is laid out anyway: asking now would force a layout.
    const frame = requestAnimationFrame(() => measureFirst());
    return () => cancelAnimationFrame(frame);
  }, []);
  const measureSoon = () => requestAnimationFrame(measure);
  const clamped = (value: number) => {
    const { min, max } = limits();
    return clamp(value, min, max);
  };
  const settle = (value: number) => {
    const next = clamped(value);
    apply(next);
    onCommit(next);
    tell(next);
  };

  const start = (event: PointerEvent<HTMLDivElement>) => {
    if (event.button !== 0) return;
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    measure();
    const startWidth = width();
    drag.current = { x: event.clientX, width: startWidth, last: startWidth };
    // At once, so that the panel follows the pointer without a transition from its first pixel.
    document.documentElement.setAttribute(resizingMark, "");
    setDragging(true);
  };
  const move = (event: PointerEvent) => {
    const current = drag.current;
    if (!current) return;
    const distance = event.clientX - current.x;
    const proposed = current.width + (side === "right" ? -distance : distance);
    const { min, collapse, floor } = limits();
    current.last = proposed < min ? Math.max(floor ?? collapse, proposed) : clamped(proposed);
    apply(floor === undefined ? Math.max(min, current.last) : current.last);
    tell(current.last);
  };
  const end = () => {
    const current = drag.current;
    drag.current = undefined;
    document.documentElement.removeAttribute(resizingMark);
    setDragging(false);
    return current;
  };
  const release = () => {
    const current = end();
    if (!current || current.last === current.width) return;
    if (current.last <= limits().collapse) {
      apply(clamped(current.width));
      onCollapse();
      return;
    }
    apply(clamped(current.last));
    onCommit(clamped(current.last));
  };

  const press = (event: KeyboardEvent) => {
    const step = event.shiftKey ? longStepPx : stepPx;
    const [widen, narrow] = side === "right" ? ["ArrowLeft", "ArrowRight"] : ["ArrowRight", "ArrowLeft"];
    const { min, max, floor } = limits();
    if (event.key === widen) settle(width() + step);
    else if (event.key === narrow) {
      if (floor !== undefined && width() <= min) {
        onCollapse();
        measureSoon();
      } else settle(width() - step);
    } else if (event.key === "Home") settle(min);
    else if (event.key === "End") settle(max);
    else return;
    event.preventDefault();
  };

  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- a separator that moves takes focus
    <div
      role="separator"
      aria-label={label}
      aria-orientation="vertical"
      aria-valuenow={report?.value}
      aria-valuemin={report?.min}
      aria-valuemax={report?.max}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- see above
      tabIndex={0}
      data-dragging={isDragging || undefined}
      onFocus={measure}
      onPointerEnter={measure}
      onPointerDown={start}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={end}
      onDoubleClick={() => {
        onCommit(undefined);
        measureSoon();
      }}
      onKeyDown={press}
      className={cn(
        "group/resize absolute inset-y-0 z-10 w-2 cursor-col-resize touch-none",
        "after:absolute after:inset-y-0 after:left-1/2 after:w-0.5 after:-translate-x-1/2 after:bg-transparent",
        "after:transition-colors after:content-['']",
        "hover:after:bg-line-strong focus-visible:after:bg-line-strong data-dragging:after:bg-line-strong",
        className,
      )}
    />
  );
}
