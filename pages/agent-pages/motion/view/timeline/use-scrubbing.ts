/*
 * Turns pointer events on the lanes into seeks. A press is kept in a ref from down to up: it
 * scrubs at once, waits for some travel if it began on a button, or counts as a tap if a finger
 * may be scrolling. While it scrubs, the drag is marked, the time is held and the pointer
 * captured; `end` undoes the first two.
 */
import { type PointerEvent, type RefObject, useEffect, useRef } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { markDragging } from "../dragging.ts";

interface ScrubbingOptions {
  readonly lanes: RefObject<HTMLElement | null>;
  readonly duration: number;
  readonly isZoomed: boolean;
  readonly onSeek: (seconds: number) => void;
  /** The person holds the time, or has let it go. */
  readonly onHold: (holds: boolean) => void;
}

interface Press {
  readonly x: number;
  readonly isTap: boolean;
  /** It began on something with a press of its own. */
  readonly isOnButton: boolean;
  /**
   * The one part that changes during a press.
   */
  isScrubbing: boolean;
}

/**
 * A press on a button becomes a scrub only beyond this travel; exactly 4 pixels still leaves it a
 * click.
 */
const dragPixels = 4;

/** Lets a pointer pull the time along. Short presses are left to what lies under them. */
export function useScrubbing({ lanes, duration, isZoomed, onSeek, onHold }: ScrubbingOptions) {
  const press = useRef<Press>(undefined);
  // Clears the mark if the component goes away in the middle of a drag.
  useEffect(() => () => markDragging(false), []);
  // The box moves with the scrolling, so no scroll offset is added. With its left at -200, a width
  // of 1000 and 20 seconds, a pointer at 300 gives 10. Beyond the edges it stays at 0 or
  // `duration`.
  const secondsAt = ({ clientX }: PointerEvent): number => {
    const { left, width } = lanes.current!.getBoundingClientRect();
    return clamp((clientX - left) / width, 0, 1) * duration;
  };
  const scrub = (event: PointerEvent<HTMLElement>): void => {
    press.current!.isScrubbing = true;
    markDragging(true);
    onHold(true);
    // Keeps the moves coming when the pointer leaves the lanes.
    event.currentTarget.setPointerCapture(event.pointerId);
    onSeek(secondsAt(event));
  };
  // Can run twice for one press, on release and on lost capture; the second time finds no press.
  const end = (): void => {
    if (press.current?.isScrubbing) {
      markDragging(false);
      onHold(false);
    }
    press.current = undefined;
  };
  return {
    secondsAt,
    listeners: {
      onPointerDown(event: PointerEvent<HTMLElement>): void {
        const target = event.target as Element;
        if (event.button !== 0 || !event.isPrimary || target.closest("[data-own-press]")) return;
        const isOnRuler = target.closest("[data-ruler]") !== null;
        // While the timeline is zoomed, a finger that moves scrolls it.
        const isTap = event.pointerType === "touch" && isZoomed && !isOnRuler;
        const isOnButton = target.closest("button") !== null;
        press.current = { x: event.clientX, isTap, isOnButton, isScrubbing: false };
        if (!isTap && !isOnButton) scrub(event);
      },
      onPointerMove(event: PointerEvent<HTMLElement>): void {
        const current = press.current;
        if (!current || current.isTap) return;
        if (current.isScrubbing) onSeek(secondsAt(event));
        else if (Math.abs(event.clientX - current.x) > dragPixels) scrub(event);
      },
      onPointerUp(event: PointerEvent<HTMLElement>): void {
        // A tap seeks only on release, so a touch that the browser takes for scrolling, and
        // cancels, leaves the time alone.
        if (press.current?.isTap && !press.current.isOnButton) onSeek(secondsAt(event));
        end();
      },
      onPointerCancel: end,
      onLostPointerCapture: end,
    },
  };
}
