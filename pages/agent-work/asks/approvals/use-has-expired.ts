import { useEffect, useState } from "react";

/** By the service's clock it has surely passed then. */
const graceMs = 50;
/** Longer timers would run at once. */
const longestTimerMs = 2 ** 31 - 1;

/** Whether the time has come, in milliseconds since the epoch; never without one. */
export function useHasExpired(at: number | undefined): boolean {
  const [passed, setPassed] = useState<number>();
  useEffect(() => {
    if (at === undefined) return undefined;
    const timer = setTimeout(setPassed, Math.min(at - Date.now() + graceMs, longestTimerMs), at);
    return () => clearTimeout(timer);
  }, [at]);
  return at !== undefined && passed === at;
}
