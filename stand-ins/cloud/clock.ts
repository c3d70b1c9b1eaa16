import { setImmediate as takeTurns, setTimeout as wait } from "node:timers/promises";

/** The service's time. */
export interface Clock {
  /** Milliseconds since the epoch. */
  readonly now: () => number;
  /** Lets time pass, at the service's pace. */
  readonly pause: (milliseconds: number, signal?: AbortSignal) => Promise<void>;
  /** From here on it is another moment, and a pause only moves the hands. Without a moment, time is real again. */
  readonly set: (moment?: number) => void;
}

/** With a pace of 1, pauses last as long as they say; less makes them shorter. */
export function createClock(now: () => number, pace: number): Clock {
  let moment: number | undefined;
  return {
    now: () => moment ?? now(),
    pause: async (milliseconds, signal) => {
      if (moment === undefined) await wait(milliseconds * pace, undefined, { signal });
      else {
        moment += milliseconds;
        await takeTurns(undefined, { signal });
      }
    },
    set: (next) => {
      moment = next;
    },
  };
}
