import { useEffect, useEffectEvent } from "react";

/** Calls back when the time has come, at once when it is past. */
export function useDeadline(at: Date | undefined, onReached: () => void): void {
  const reach = useEffectEvent(onReached);
  const atMs = at?.getTime();
  useEffect(() => {
    if (atMs === undefined) return undefined;
    const timer = setTimeout(() => reach(), Math.max(0, atMs - Date.now()));
    return () => clearTimeout(timer);
  }, [atMs]);
}
