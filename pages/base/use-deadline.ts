import { useEffect, useEffectEvent } from "react";
import { onEngineWake } from "~/pages/platform/adapter.ts";

/** Longer timers would run at once. */
const longestTimerMs = 2 ** 31 - 1;

/** Calls back when the time has come, in milliseconds since the epoch; at once when it is past. */
export function useDeadline(at: number | undefined, onReached: () => void): void {
  const reach = useEffectEvent(onReached);
  useEffect(() => {
    if (at === undefined) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const wait = (): void => {
      clearTimeout(timer);
      timer = setTimeout(look, Math.min(Math.max(0, at - Date.now()), longestTimerMs));
    };
    const look = (): void => {
      if (Date.now() < at) {
        wait();
        return;
      }
      end();
      reach();
    };
    // Timers stand still while the computer sleeps.
    const stopHearing = onEngineWake(wait);
    const end = (): void => {
      stopHearing();
      clearTimeout(timer);
    };
    wait();
    return end;
  }, [at]);
}
