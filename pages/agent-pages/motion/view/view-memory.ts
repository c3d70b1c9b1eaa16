import { useEffect, useState } from "react";
import type { Selected } from "./use-editing.ts";

/** What a piece that is opened again goes on with. */
interface MotionViewMemory {
  readonly isEditing: boolean;
  readonly seconds: number;
  readonly isFresh: boolean;
  readonly selected: Selected | undefined;
  readonly isDrawerOpen: boolean;
}

const untouched: MotionViewMemory = {
  isEditing: false,
  seconds: 0,
  isFresh: true,
  selected: undefined,
  isDrawerOpen: false,
};

const memories = new Map<string, MotionViewMemory>();

/** How the person left the piece. */
export function useLastView(key: string): MotionViewMemory {
  return useState(() => memories.get(key) ?? untouched)[0];
}

export function useRememberView(key: string, view: MotionViewMemory): void {
  useEffect(() => void memories.set(key, view));
}
