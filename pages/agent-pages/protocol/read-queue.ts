import type { TakeCall } from "./call-limiter.ts";
import { agentPageLimits } from "./limits.ts";

/** Ends a read's turn. */
type Release = () => void;

const { callsPerSecond, readsPerSecond, readsWaiting } = agentPageLimits;
const otherCalls = callsPerSecond - readsPerSecond;
const retryMs = 1000 / callsPerSecond;

interface ReadQueue {
  /**
   * Takes a place in the queue; nothing when the queue is full. What is at hand already passes the other reads by. The
   * promise gives the read's turn, or nothing when the frame has gone.
   */
  readonly place: (isAtHand?: boolean) => Promise<Release | undefined> | undefined;
  /** Lets nobody wait any longer. */
  readonly drop: () => void;
}

interface Lane {
  readonly waiting: ((release: Release | undefined) => void)[];
  running: number;
  /** Whether a read may start now. */
  readonly admits: () => boolean;
}

/** Lets a page's reads start a few at a time, so that a page full of pictures can still make its other calls. */
export function createReadQueue(take: TakeCall): ReadQueue {
  const ordinary: Lane = { waiting: [], running: 0, admits: () => take(otherCalls) };
  const atHand: Lane = { waiting: [], running: 0, admits: () => true };
  const lanes = [ordinary, atHand];
  let timer: ReturnType<typeof setTimeout> | undefined;

  const start = (): void => {
    clearTimeout(timer);
    for (const lane of lanes)
      while (lane.waiting.length > 0 && lane.running < readsPerSecond) {
        if (!lane.admits()) {
          timer = setTimeout(start, retryMs);
          break;
        }
        lane.running += 1;
        lane.waiting.shift()!(releaseOnce(lane));
      }
  };
  const releaseOnce = (lane: Lane): Release => {
    let isHeld = true;
    return () => {
      if (!isHeld) return;
      isHeld = false;
      lane.running -= 1;
      start();
    };
  };

  return {
    place: (isAtHand = false) => {
      if (ordinary.waiting.length + atHand.waiting.length >= readsWaiting) return undefined;
      return new Promise((resolve) => {
        (isAtHand ? atHand : ordinary).waiting.push(resolve);
        start();
      });
    },
    drop: () => {
      clearTimeout(timer);
      for (const { waiting } of lanes) for (const resolve of waiting.splice(0)) resolve(undefined);
    },
  };
}
