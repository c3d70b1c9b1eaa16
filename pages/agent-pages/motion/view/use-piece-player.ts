import { useEffect, useEffectEvent, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { createPlayheadClock, type PlayheadClock } from "./playhead-clock.ts";

export interface PiecePlayer {
  readonly clock: PlayheadClock;
  readonly isPlaying: boolean;
  /** Where it stands, as of the last pause or jump. */
  readonly seconds: number;
  /** A moment that is shown without going there. */
  readonly preview: number | undefined;
  /** Nobody has played it or moved it yet. */
  readonly isFresh: boolean;
  readonly rate: number;
  readonly setRate: (rate: number) => void;
  readonly setPreview: (seconds: number | undefined) => void;
  readonly play: () => void;
  readonly pause: () => void;
  readonly seek: (seconds: number) => void;
  /** Goes on from elsewhere without counting as the person's own move. */
  readonly shift: (seconds: number) => void;
  /** The person holds the track: time stands still meanwhile. */
  readonly isHeld: boolean;
  readonly hold: (isHeld: boolean) => void;
}

interface Start {
  readonly seconds: number;
  readonly isFresh: boolean;
}

/** A background tab wakes with a long gap behind it; the piece goes on from where it was. */
const longestStepSeconds = 0.1;

/** Plays a piece in a circle, at the pace of the screen. */
export function usePiecePlayer(duration: number, start: Start): PiecePlayer {
  const [clock] = useState(() => createPlayheadClock(start.seconds));
  const [isPlaying, setPlaying] = useState(false);
  const [seconds, setSeconds] = useState(start.seconds);
  const [preview, setPreview] = useState<number>();
  const [isFresh, setFresh] = useState(start.isFresh);
  const [isHeld, hold] = useState(false);
  const [rate, setRate] = useState(1);

  const shift = (to: number): void => {
    clock.move(to);
    setSeconds(to);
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

  return {
    clock,
    isPlaying,
    seconds,
    preview,
    isFresh,
    rate,
    setRate,
    setPreview,
    play: () => {
      if (isFresh) shift(0);
      setFresh(false);
      setPreview(undefined);
      setPlaying(true);
    },
    pause: () => {
      if (!isPlaying) return;
      setPlaying(false);
      setSeconds(clock.at());
    },
    seek: (to) => {
      setFresh(false);
      setPreview(undefined);
      shift(clamp(to, 0, duration || Infinity));
    },
    shift,
    isHeld,
    hold,
  };
}
