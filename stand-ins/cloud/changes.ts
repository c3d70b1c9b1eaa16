/** Tells open streams that something they show has changed. */
export interface Changes {
  /** How often a topic has changed. */
  readonly count: (topic: string) => number;
  readonly announce: (topic: string) => void;
  /** Waits until a topic has changed more than `seen` times, for at most `patienceMs`. */
  readonly next: (topic: string, seen: number, patienceMs: number, signal: AbortSignal) => Promise<void>;
}

export function createChanges(): Changes {
  const counts = new Map<string, number>();
  const waiting = new Map<string, Set<() => void>>();
  const count = (topic: string) => counts.get(topic) ?? 0;
  return {
    count,
    announce: (topic) => {
      counts.set(topic, count(topic) + 1);
      for (const wake of waiting.get(topic) ?? []) wake();
    },
    next: (topic, seen, patienceMs, signal) =>
      new Promise((resolve) => {
        if (signal.aborted || count(topic) > seen) {
          resolve();
          return;
        }
        const listeners = waiting.get(topic) ?? new Set();
        waiting.set(topic, listeners);
        const wake = () => {
          clearTimeout(timer);
          signal.removeEventListener("abort", wake);
          listeners.delete(wake);
          resolve();
        };
        const timer = setTimeout(wake, patienceMs);
        signal.addEventListener("abort", wake);
        listeners.add(wake);
      }),
  };
}
