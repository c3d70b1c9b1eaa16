import { useState } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { useMotionTracks } from "../sound/motion-tracks.ts";
import { useMotionSound } from "../sound/use-motion-sound.ts";
import type { ReadyPiece } from "./use-piece-frames.ts";
import { usePieceTime } from "./use-piece-time.ts";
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
  const time = usePieceTime(start, ready?.duration ?? 0, {
    rate: isEditing ? 1 : rate,
    isHeld,
    // A watched export shows as it grows.
    watched: view.isWatching && renderedFrames !== undefined ? renderedFrames / framesPerSecond : undefined,
  });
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
    hold: (holds: boolean): void => {
      hold(holds);
      if (!holds) time.settle();
    },
    sound,
    tracks,
  };
}

export type PiecePlayer = ReturnType<typeof usePiecePlayer>;
