import { useEffect, useState } from "react";

/** How long an address has to wait before it may ask again, told in whole seconds. */
export function useCountdown() {
  const [clock, setClock] = useState({ email: "", until: 0, now: 0 });
  const leftMs = clock.until - clock.now;
  useEffect(() => {
    if (leftMs <= 0) return undefined;
    const tick = () => setClock((current) => ({ ...current, now: Date.now() }));
    const timer = setTimeout(tick, leftMs % 1000 || 1000);
    return () => clearTimeout(timer);
  }, [leftMs]);
  return {
    now: clock.now,
    start: (email: string, seconds: number) =>
      setClock({ email, until: Date.now() + seconds * 1000, now: Date.now() }),
    secondsLeft: (email: string) => (clock.email === email ? Math.max(0, Math.ceil(leftMs / 1000)) : 0),
  };
}
