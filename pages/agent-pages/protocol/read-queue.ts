import type { TakeCall } from "./call-limiter.ts";
import { agentPageLimits } from "./limits.ts";

/** Ends a read's turn. */
type Release = () => void;

const { callsPerSecond, readsPerSecond, readsWaiting } = agentPageLimits;
const otherCalls = callsPerSecond - readsPerSecond;
const retryMs = 1000 / callsPerSecond;

interface ReadQueue {
  /**
   * Takes a place in the queue; nothing when the queue is full. The promise gives the read's turn, or nothing when the
   * frame has gone.
   */
  readonly place: () => Promise<Release | undefined> | undefined;
  /** Lets nobody wait any longer. */
  readonly drop: () => void;
}

/** Lets a page's reads start a few at a time, so that a page full of pictures can still make its other calls. */
export function createReadQueue(take: TakeCall): ReadQueue {
  const waiting: ((release: Release | undefined) => void)[] = [];
  let running = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const start = (): void => {
    clearTimeout(timer);
    while (waiting.length > 0 && running < readsPerSecond) {
      if (!take(otherCalls)) {
        timer = setTimeout(start, retryMs);
        return;
      }
      running += 1;
      waiting.shift()!(releaseOnce());
    }
  };
  const releaseOnce = (): Release => {
    let isHeld = true;
    return () => {
      if (!isHeld) return;
      isHeld = false;
      running -= 1;
      start();
    };
  };

  return {
    place: () => {
      if (waiting.length >= readsWaiting) return undefined;
      return new Promise((resolve) => {
        waiting.push(resolve);
        start();
      });
    },
    drop: () => {
      clearTimeout(timer);
      for (const resolve of waiting.splice(0)) resolve(undefined);
    },
  };
}
