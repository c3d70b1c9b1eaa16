export interface Clock {
  /** In milliseconds. */
  now(): number;
  /** Runs a function later; the result cancels it. */
  after(delayMs: number, run: () => void): () => void;
}

export const wallClock: Clock = {
  now: () => Date.now(),
  after: (delayMs, run) => {
    const timer = setTimeout(run, delayMs);
    return () => clearTimeout(timer);
  },
};

/** For waits: it goes on when somebody sets the time of the computer. */
export const steadyClock: Clock = { ...wallClock, now: () => performance.now() };

/** Waits for so long, or until the signal aborts. */
export function pause(clock: Clock, delayMs: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const end = (): void => {
      cancel();
      signal?.removeEventListener("abort", end);
      resolve();
    };
    const cancel = clock.after(delayMs, end);
    signal?.addEventListener("abort", end);
    if (signal?.aborted) end();
  });
}
