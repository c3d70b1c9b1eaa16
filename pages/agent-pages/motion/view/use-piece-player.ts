import { useEffect, useEffectEvent, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import type { RepositorySource } from "~/pages/files/client/branches.ts";
import { useMotionTracks } from "../sound/motion-tracks.ts";
import { useMotionSound } from "../sound/use-motion-sound.ts";
import { createPlayheadClock } from "./playhead-clock.ts";
import type { ReadyPiece } from "./use-piece-frames.ts";
import type { ShownView } from "./use-piece-view.ts";

interface PiecePlayerOptions {
  readonly workspaceId: string;
  readonly path: string;
  readonly source: RepositorySource | undefined;
  /** Of the newest presentation. */
  readonly revision: string;
  readonly start: { readonly seconds: number; readonly isFresh: boolean };
  readonly view: ShownView;
  readonly ready: ReadyPiece | undefined;
  /** How loud the person tries the music, in dB. */
  readonly musicLevel: number;
  /** How many frames of the running export there are. */
  readonly renderedFrames: number | undefined;
}

const framesPerSecond = 30;

/** Plays a piece, and its sound along with it. */
export function usePiecePlayer(options: PiecePlayerOptions) {
  const { workspaceId, path, source, revision, start, view, ready, musicLevel, renderedFrames } = options;
  const { isEditing, video, change } = view;
  const [rate, setRate] = useState(1);
  const [isHeld, hold] = useState(false);
  const time = useTime(start, ready?.duration ?? 0, { rate: isEditing ? 1 : rate, isHeld });
  const { clock, isPlaying } = time;

  const { design } = ready ?? {};
  const tracks = {
    music: useMotionTracks(workspaceId, path, design?.music, source, revision),
    voice: useMotionTracks(workspaceId, path, design?.voice, source, revision),
  };
  const sound = useMotionSound({
    design,
    playheadAt: clock.at,
    playing: isPlaying && !isHeld && !video,
    follow: clock.follow,
    rate: isEditing ? 1 : rate,
    tracks,
    musicLevelChange: isEditing ? musicLevel - (design?.music?.level ?? 0) : 0,
  });

  // A watched export shows as it grows.
  const follow = useEffectEvent((frames: number) => {
    time.pause();
    time.setPreview(undefined);
    time.shift(frames / framesPerSecond);
  });
  const watched = view.isWatching ? renderedFrames : undefined;
  useEffect(() => {
    if (watched !== undefined) follow(watched);
  }, [watched]);

  const play = (): void => {
    change({ type: "play" });
    time.play();
  };
  const seek = (to: number): void => {
    change({ type: "seek" });
    time.seek(to);
  };
  return {
    ...time,
    play,
    seek,
    toggle: () => (isPlaying ? time.pause() : play()),
    /** Goes on by frames, or by seconds. */
    step: (by: number): void => {
      time.pause();
      seek(clock.at() + by);
    },
    rate,
    setRate,
    /** The person holds the track: time stands still meanwhile. */
    hold,
    sound,
    tracks,
  };
}

export type PiecePlayer = ReturnType<typeof usePiecePlayer>;

/** A background tab wakes with a long gap behind it; the piece goes on from where it was. */
const longestStepSeconds = 0.1;

/** Runs in a circle, at the pace of the screen. */
function useTime(
  start: PiecePlayerOptions["start"],
  duration: number,
  { rate, isHeld }: { readonly rate: number; readonly isHeld: boolean },
) {
  const [clock] = useState(() => createPlayheadClock(start.seconds));
  const [isPlaying, setPlaying] = useState(false);
  const [seconds, setSeconds] = useState(start.seconds);
  const [preview, setPreview] = useState<number>();
  const [isFresh, setFresh] = useState(start.isFresh);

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
    /** Where it stands, as of the last pause or jump. */
    seconds,
    /** A moment that is shown without going there. */
    preview,
    setPreview,
    /** Nobody has played it or moved it yet. */
    isFresh,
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
    seek: (to: number) => {
      setFresh(false);
      setPreview(undefined);
      shift(clamp(to, 0, duration || Infinity));
    },
    /** Goes on from elsewhere without counting as the person's own move. */
    shift,
  };
}
