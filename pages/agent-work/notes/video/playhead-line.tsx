/*
 * Draws the playhead as a line across a lane or the ruler, by writing its left style straight to
 * the element.
 */
import { useEffect, useRef } from "react";
import type { NotedVideo } from "./use-noted-video.ts";
import { timelinePlace } from "./video-times.ts";

/** Moves with the video, without a render for each moment. */
export function PlayheadLine({ player: { playhead, length } }: { readonly player: NotedVideo }) {
  const line = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    if (!playhead) return undefined;
    const show = (seconds: number) => {
      if (line.current) line.current.style.left = timelinePlace(seconds, length);
    };
    // Sets the line before the first report from follow, and again when the length changes, since
    // the same second then stands elsewhere.
    show(playhead.at());
    return playhead.follow(show);
  }, [playhead, length]);
  return (
    <span
      ref={line}
      aria-hidden
      className="pointer-events-none absolute -inset-y-0.75 z-2 w-0.5 -translate-x-1/2 bg-fg"
    />
  );
}
