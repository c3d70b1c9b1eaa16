import { useEffect } from "react";
import type { Rect } from "../data/notes-document.ts";
import { roundedRect } from "./selection.ts";
import type { PieceFrames } from "./use-piece-frames.ts";
import type { PiecePlayer } from "./use-piece-player.ts";

interface ToldPiece {
  readonly frames: PieceFrames;
  readonly player: PiecePlayer;
  readonly seconds: number;
  readonly isPointing: boolean;
  /** The elements whose places are wanted. */
  readonly track: readonly string[];
  /** The box whose elements are wanted. */
  readonly box: Rect | undefined;
}

/** Keeps the piece in its frame at the moment to show. */
export function useTellPiece({ frames, player, seconds, isPointing, track, box }: ToldPiece): void {
  const { send } = frames;
  const { clock, isPlaying } = player;
  const tracked = JSON.stringify(track);
  useEffect(() => {
    const tell = (t: number): void =>
      send({ t, pointing: isPointing, track: JSON.parse(tracked) as string[] });
    tell(isPlaying ? clock.at() : seconds);
    return isPlaying ? clock.follow(tell) : undefined;
  }, [send, clock, isPlaying, seconds, isPointing, tracked]);
  const inside = box && JSON.stringify(roundedRect(box));
  useEffect(() => {
    if (inside) send({ inside: JSON.parse(inside) as Rect });
  }, [send, inside]);
}
