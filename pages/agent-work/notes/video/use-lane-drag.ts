/*
 * Turns the pointer on a timeline lane into seeks and stretches of seconds. A press keeps its
 * starting point in a ref and seeks there; moves work out the stretch from that point for drawing;
 * the release reports it, or seeks when there is none. The filled ref is the sign of a drag under
 * way, so moves and releases without it do nothing.
 */
import { type PointerEvent, useRef, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { floorToMillisecond } from "./video-times.ts";

interface Stretch {
  readonly start: number;
  readonly end: number;
}

interface LaneDragOptions {
  readonly length: number;
  readonly enabled: boolean;
  /** Without it, the lane only goes to where it is pressed. */
  readonly onSpan?: ((span: Stretch) => void) | undefined;
  readonly onSeek: (seconds: number) => void;
}

/** Less is a press with an unsteady hand. */
const spanDragThreshold = 4;

/** Follows the pointer on a lane of the timeline: it goes there, and marks the stretch that it is dragged over. */
export function useLaneDrag({ length, enabled, onSpan, onSeek }: LaneDragOptions) {
  // The pixels serve the threshold, the seconds the stretch.
  const from = useRef<{ readonly x: number; readonly seconds: number }>(undefined);
  const [stretch, setStretch] = useState<Stretch>();
  const end = () => {
    from.current = undefined;
    setStretch(undefined);
  };
  const timeOf = ({ currentTarget, clientX }: PointerEvent<HTMLElement>) => {
    const { left, width } = currentTarget.getBoundingClientRect();
    // On a lane 200 pixels wide from 50 on, with a length of 60 seconds, a clientX of 100 gives
    // 0.25 and so 15 seconds. A captured pointer can leave the lane, and clamping then holds it at
    // either end.
    return clamp((clientX - left) / width, 0, 1) * length;
  };
  const stretchTo = (event: PointerEvent<HTMLElement>): Stretch | undefined => {
    const start = from.current;
    // Measured from the press each time, so dragging back to within 4 pixels gives the stretch up
    // again.
    if (!start || !onSpan || Math.abs(event.clientX - start.x) < spanDragThreshold) return undefined;
    const seconds = timeOf(event);
    // Dragging to the left works too: from 8 seconds back to 5 gives 5 to 8.
    return { start: Math.min(start.seconds, seconds), end: Math.max(start.seconds, seconds) };
  };
  return {
    /** What is being marked right now. */
    stretch,
    listeners: {
      onPointerDown: (event: PointerEvent<HTMLElement>) => {
        const isOnNote = (event.target as Element).closest("button") !== null;
        if (!enabled || event.button !== 0 || !event.isPrimary || isOnNote) return;
        event.currentTarget.setPointerCapture(event.pointerId);
        from.current = { x: event.clientX, seconds: timeOf(event) };
        onSeek(timeOf(event));
      },
      onPointerMove: (event: PointerEvent<HTMLElement>) => {
        if (!from.current) return;
        const next = stretchTo(event);
        setStretch(next);
        // On a lane that marks stretches, the video stays where it was pressed until the drag
        // passes the threshold.
        if (next || !onSpan) onSeek(timeOf(event));
      },
      onPointerUp: (event: PointerEvent<HTMLElement>) => {
        if (!from.current) return;
        // Reads the starting point, so it has to come before end clears it.
        const marked = stretchTo(event);
        end();
        if (!marked) {
          onSeek(timeOf(event));
          return;
        }
        const span = { start: floorToMillisecond(marked.start), end: floorToMillisecond(marked.end) };
        // Two ends within the same millisecond become equal, and such a stretch is not reported.
        if (span.end > span.start) onSpan?.(span);
      },
      onPointerCancel: end,
    },
  };
}
