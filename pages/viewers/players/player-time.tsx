/*
 * Writes the current time straight into a span, so that the playhead's ticks cause no render;
 * React renders the total.
 */
import { useEffect, useRef } from "react";
import { formatMediaTime } from "~/pages/ui/format.ts";
import type { Playhead } from "./media-playhead.ts";

interface PlayerTimeProps {
  readonly playhead: Playhead;
  readonly duration: number;
  readonly format?: (seconds: number) => string;
}

/** "0:12 / 1:30". */
export function PlayerTime({ playhead, duration, format = formatMediaTime }: PlayerTimeProps) {
  const current = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    const show = (seconds: number): void => {
      const text = format(seconds);
      // Ticks come far more often than the text changes, so equal text leaves the DOM alone.
      if (current.current!.textContent !== text) current.current!.textContent = text;
    };
    // A paused medium sends no ticks, so the first text is written here.
    show(playhead.at());
    return playhead.follow(show);
  }, [playhead, format]);
  return (
    <span className="shrink-0 px-1 text-xs text-fg-secondary tabular-nums">
      <span ref={current} /> / {format(duration)}
    </span>
  );
}
