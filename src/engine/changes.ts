import type { Clock } from "~/packages/engine/clock.ts";

interface Changes {
  readonly tell: () => void;
  /** Settles with the next change, after this time, or when the watcher leaves. */
  readonly next: (watcher: AbortSignal, withinMs: number) => Promise<void>;
}

/** Lets streams wait for what they tell of. */
export function changes(clock: Clock): Changes {
  const waiting = new Set<() => void>();
  return {
    tell() {
      for (const wake of waiting) wake();
    },
    next: (watcher, withinMs) =>
      new Promise((resolve) => {
        const wake = () => {
          cancel();
          waiting.delete(wake);
          watcher.removeEventListener("abort", wake);
          resolve();
        };
        const cancel = clock.after(withinMs, wake);
        waiting.add(wake);
        watcher.addEventListener("abort", wake);
      }),
  };
}
