import { agentPageLimits } from "./limits.ts";

/** Admits a call, or gives false; a reserve leaves that many calls of the second to others. */
export type TakeCall = (reserve?: number) => boolean;

const windowMs = 1000;

/** Counts a frame's calls: each of them for one second. */
export function createCallLimiter(): TakeCall {
  let admitted: readonly number[] = [];
  return (reserve = 0) => {
    const time = performance.now();
    admitted = admitted.filter((at) => at > time - windowMs);
    if (admitted.length >= agentPageLimits.callsPerSecond - reserve) return false;
    admitted = [...admitted, time];
    return true;
  };
}
