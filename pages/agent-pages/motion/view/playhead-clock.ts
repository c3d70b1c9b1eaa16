import type { Playhead } from "~/pages/viewers/players/media-playhead.ts";

export interface PlayheadClock extends Playhead {
  readonly move: (seconds: number) => void;
}

/** Where a piece is; who follows it hears of every move, without a render for each. */
export function createPlayheadClock(start: number): PlayheadClock {
  let at = start;
  const listeners = new Set<(seconds: number) => void>();
  return {
    at: () => at,
    move(seconds) {
      at = seconds;
      for (const listener of listeners) listener(seconds);
    },
    follow(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
