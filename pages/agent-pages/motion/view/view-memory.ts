import { useEffect, useState } from "react";
import type { Pointing } from "./piece-view.ts";
import type { PlayheadClock } from "./playhead-clock.ts";

/** What a piece that is opened again goes on with. */
interface MotionViewMemory {
  readonly isEditing: boolean;
  readonly seconds: number;
  readonly isFresh: boolean;
  readonly pointing: Pointing | undefined;
  readonly isDrawerOpen: boolean;
}

const untouched: MotionViewMemory = {
  isEditing: false,
  seconds: 0,
  isFresh: true,
  pointing: undefined,
  isDrawerOpen: false,
};

const memories = new Map<string, MotionViewMemory>();

/** How the person left the piece. */
export function useLastView(key: string): MotionViewMemory {
  return useState(() => memories.get(key) ?? untouched)[0];
}

/** Gives the way to forget the view, for whoever is done with the piece. `clock` runs while the piece plays. */
export function useRememberView(
  key: string,
  { isEditing, seconds, isFresh, pointing, isDrawerOpen }: MotionViewMemory,
  clock: PlayheadClock | undefined,
): () => void {
  // A box that is being drawn, or a moment's form, begins anew.
  const selected = pointing?.kind === "selection" ? pointing : undefined;
  useEffect(() => {
    memories.set(key, { isEditing, seconds, isFresh, pointing: selected, isDrawerOpen });
  }, [key, isEditing, seconds, isFresh, selected, isDrawerOpen]);
  useEffect(() => {
    if (!clock) return undefined;
    return () => {
      // Only the clock knows how far it has got.
      const last = memories.get(key);
      if (last) memories.set(key, { ...last, seconds: clock.at() });
    };
  }, [key, clock]);
  return () => void memories.delete(key);
}
