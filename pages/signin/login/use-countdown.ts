import { useEffect, useState } from "react";

interface Wait {
  readonly email: string;
  /** In milliseconds. */
  readonly until: number;
}

/** How long an address has to wait before it may ask again, told in whole seconds. */
export function useCountdown({ email, until }: Wait = { email: "", until: 0 }) {
  const [clock, setClock] = useState(() => ({ email, until, now: until && Date.now() }));
  const leftMs = clock.until - clock.now;
  useEffect(() => {
    if (leftMs <= 0) return undefined;
    const tick = () => setClock((current) => ({ ...current, now: Date.now() }));
    const timer = setTimeout(tick, leftMs % 1000 || 1000);
    return () => clearTimeout(timer);
  }, [leftMs]);
  return {
    now: clock.now,
    start: (wait: Wait) => setClock({ ...wait, now: Date.now() }),
    secondsLeft: (of: string) => (clock.email === of ? Math.max(0, Math.ceil(leftMs / 1000)) : 0),
  };
}
