import { useEffect, useEffectEvent, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { createPlayheadClock } from "./playhead-clock.ts";

interface PieceTimeOptions {
  readonly rate: number;
  /** Time stands still, although the piece plays. */
  readonly isHeld: boolean;
  /** A moment that something else decides. Once it no longer does, the piece stands where it was left. */
  readonly watched: number | undefined;
}

/** A background tab wakes with a long gap behind it; the piece goes on from where it was. */
const longestStepSeconds = 0.1;

/** Where a piece is. It runs in a circle, at the pace of the screen. */
export function usePieceTime(
  start: { readonly seconds: number; readonly isFresh: boolean },
  duration: number,
  { rate, isHeld, watched }: PieceTimeOptions,
) {
  const [clock] = useState(() => createPlayheadClock(start.seconds));
  const [isPlaying, setPlaying] = useState(false);
  const [seconds, setSeconds] = useState(start.seconds);
  const [preview, setPreview] = useState<number>();
  const [isFresh, setFresh] = useState(start.isFresh);

  const shift = (to: number): void => {
    clock.move(to);
    // Who drags along the track is followed by the clock alone: drawing the whole view for each move would lag behind.
    if (!isHeld) setSeconds(to);
  };
  const pause = (): void => {
    if (!isPlaying) return;
    setPlaying(false);
    setSeconds(clock.at());
  };
  const advance = useEffectEvent((passed: number) => {
    const next = clock.at() + Math.min(longestStepSeconds, passed) * rate;
    if (next < duration) clock.move(next);
    else shift(0);
  });
  useEffect(() => {
    if (!isPlaying || isHeld || duration === 0) return undefined;
    let last = performance.now();
    let request = requestAnimationFrame(function step(now) {
      advance((now - last) / 1000);
      last = now;
      request = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(request);
  }, [isPlaying, isHeld, duration]);

  if (watched !== undefined && isPlaying) pause();
  const returnTo = useEffectEvent(() => {
    // Whoever pressed Play goes on from what they saw.
    if (!isPlaying) clock.move(seconds);
  });
  useEffect(() => {
    if (watched === undefined) returnTo();
    else clock.move(watched);
  }, [clock, watched]);

  return {
    clock,
    isPlaying,
    /** Where it stands, as of the last pause or jump. */
    seconds,
    /** A moment that is shown without going there. */
    preview: watched ?? preview,
    setPreview,
    /** Nobody has played it or moved it yet. */
    isFresh,
    /** The track was let go of. */
    settle: () => setSeconds(clock.at()),
    play: () => {
      if (isFresh) shift(0);
      setFresh(false);
      setPreview(undefined);
      setPlaying(true);
    },
    pause,
    seek: (to: number) => {
      setFresh(false);
      setPreview(undefined);
      shift(clamp(to, 0, duration || Infinity));
    },
    /** Goes on from elsewhere without counting as the person's own move. */
    shift,
  };
}
