import type { Clock } from "~/packages/engine/clock.ts";

export interface HandClock extends Clock {
  /** Lets time go by at once. */
  pass(ms: number): void;
  /** Lets time go by from timer to timer, and waits for all that each sets off. */
  play(ms: number): Promise<void>;
}

/** A clock that only a test moves, so that long waits take no time and none can vanish unseen. */
export function handClock(): HandClock {
  let now = 0;
  const timers = new Map<object, { readonly at: number; readonly run: () => void }>();
  const pass = (ms: number): void => {
    now += ms;
    for (const [timer, { at, run }] of timers) {
      if (at > now) continue;
      timers.delete(timer);
      run();
    }
  };
  return {
    now: () => now,
    after: (delayMs, run) => {
      const timer = {};
      timers.set(timer, { at: now + delayMs, run });
      return () => timers.delete(timer);
    },
    pass,
    async play(ms) {
      const end = now + ms;
      for (;;) {
        await rest();
        const next = Math.min(end, ...Array.from(timers.values(), ({ at }) => at));
        if (next >= end) break;
        pass(Math.max(0, next - now));
      }
      pass(end - now);
      await rest();
    },
  };
}

const restingTurns = 10;

/** Settles once this process waits for no file and has nothing left to do. */
export async function rest(): Promise<void> {
  for (let turns = 0; turns < restingTurns; turns += 1) {
    await new Promise((resolve) => {
      setImmediate(resolve);
    });
    if (process.getActiveResourcesInfo().some((name) => name.includes("Req"))) turns = 0;
  }
}
