import { useEffect, useState } from "react";

/** How long a new colour's look may take to be painted. */
const paintingMs = 1500;

interface Painting {
  readonly color: string;
  readonly endsAt: number;
}

/** The new colours whose looks are on their way, each for a time of its own. */
export function usePainting(): readonly [colors: ReadonlySet<string>, paint: (color: string) => void] {
  const [running, setRunning] = useState<readonly Painting[]>([]);
  // They all take equally long, so the first to begin is the first to end.
  const [next] = running;
  useEffect(() => {
    if (!next) return undefined;
    const timer = setTimeout(() => setRunning(([, ...others]) => others), next.endsAt - Date.now());
    return () => clearTimeout(timer);
  }, [next]);
  const paint = (color: string): void =>
    setRunning((others) => [...others, { color, endsAt: Date.now() + paintingMs }]);
  return [new Set(running.map(({ color }) => color)), paint];
}
