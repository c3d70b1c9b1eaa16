import { useEffect, useState } from "react";

interface Load {
  /** Failures in a row; none once it has loaded. */
  readonly failures: number;
  /** The address that failed last. Another one may be tried at once. */
  readonly url: string;
  readonly restsUntil: number;
}

const mostKnown = 10_000;
const firstRestMs = 5000;
const longestRestMs = 300_000;

/** What the page knows of the small pictures that it has tried to load. */
const loads = new Map<string, Load>();

/** Whether a picture has loaded before, and so shows at once. */
export function hasLoaded(url: string): boolean {
  return loads.get(pictureOf(url))?.failures === 0;
}

export function noteLoaded(url: string): void {
  note(url, { failures: 0, url, restsUntil: 0 });
}

/**
 * Holds back an address for a while after it has failed, longer each time. Nobody looks for the bytes of a small picture
 * meanwhile, as `useSteadyAddress` does for a file that is looked at: there may be hundreds, and something stands in for
 * each.
 */
export function useRestingPicture(url: string | undefined): {
  readonly isResting: boolean;
  readonly fail: () => void;
} {
  const [resting, setResting] = useState(() => (url && restMs(url) > 0 ? url : undefined));
  useEffect(() => {
    if (resting === undefined) return undefined;
    const timer = setTimeout(() => setResting(undefined), restMs(resting));
    return () => clearTimeout(timer);
  }, [resting]);
  return {
    isResting: url !== undefined && resting === url,
    fail() {
      if (!url) return;
      const failures = (loads.get(pictureOf(url))?.failures ?? 0) + 1;
      const rest = Math.min(longestRestMs, firstRestMs * 2 ** (failures - 1));
      note(url, { failures, url, restsUntil: performance.now() + rest });
      setResting(url);
    },
  };
}

function restMs(url: string): number {
  const load = loads.get(pictureOf(url));
  return load?.url === url ? load.restsUntil - performance.now() : 0;
}

function note(url: string, load: Load): void {
  if (loads.size >= mostKnown) loads.clear();
  loads.set(pictureOf(url), load);
}

/** The address of a picture carries a token that changes; the picture stays the same. */
function pictureOf(url: string): string {
  return url.split("?", 1)[0]!;
}
