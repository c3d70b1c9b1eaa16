import { type Clock, pause } from "~/packages/engine/clock.ts";

interface Changes {
  readonly tell: () => void;
  /** Settles with the next change, after this time, or when the watcher leaves. */
  readonly next: (watcher: AbortSignal, withinMs: number) => Promise<void>;
}

/** Lets streams wait for what they tell of. */
export function changes(clock: Clock): Changes {
  let change = new AbortController();
  return {
    tell() {
      change.abort();
      change = new AbortController();
    },
    next: (watcher, withinMs) => pause(clock, withinMs, AbortSignal.any([watcher, change.signal])),
  };
}
