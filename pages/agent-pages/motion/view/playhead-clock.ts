import { createListeners } from "~/pages/base/listeners.ts";
import type { Playhead } from "~/pages/viewers/players/media-playhead.ts";

export interface PlayheadClock extends Playhead {
  readonly move: (seconds: number) => void;
}

/** Where a piece is; who follows it hears of every move, without a render for each. */
export function createPlayheadClock(start: number): PlayheadClock {
  let at = start;
  const listeners = createListeners<[seconds: number]>();
  return {
    at: () => at,
    move(seconds) {
      at = seconds;
      listeners.tell(seconds);
    },
    follow: listeners.add,
  };
}
