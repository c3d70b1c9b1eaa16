import { type RefObject, useEffect, useState } from "react";

/** Those who may load, in order; the first one does. */
let queue: readonly (() => void)[] = [];

/**
 * Whether a frame may load: once it comes near what is seen, and after those before it. A development server hands out
 * a thousand files for each, so that side by side all of them would stay blank for long.
 */
export function useLoadingTurn(box: RefObject<Element | null>) {
  const [isTurn, setTurn] = useState(false);
  const [start] = useState(() => () => setTurn(true));
  useEffect(() => {
    const observer = new IntersectionObserver(
      ([entry]) => {
        if (!entry?.isIntersecting) return;
        observer.disconnect();
        queue = [...queue, start];
        if (queue.length === 1) start();
      },
      { scrollMargin: "600px" },
    );
    if (box.current) observer.observe(box.current);
    return () => {
      observer.disconnect();
      leaveQueue(start);
    };
  }, [box, start]);
  return { isTurn, loaded: () => leaveQueue(start) };
}

function leaveQueue(start: () => void): void {
  const wasFirst = queue[0] === start;
  queue = queue.filter((other) => other !== start);
  if (wasFirst) queue[0]?.();
}
