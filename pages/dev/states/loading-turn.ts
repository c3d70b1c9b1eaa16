import { type RefObject, useEffect, useState } from "react";

/** The frames that are near what is seen and still empty, and how each begins to load. */
const waiting = new Map<Element, () => void>();
const near = new Set<Element>();
let loading: Element | undefined;

const observer = new IntersectionObserver(
  (entries) => {
    for (const { target, isIntersecting } of entries)
      if (isIntersecting) near.add(target);
      else near.delete(target);
    loadNext();
  },
  { scrollMargin: "600px" },
);

/**
 * Whether a frame may load: one after the other, the topmost in sight first. A development server hands out a thousand
 * files for each, so that side by side all of them would stay blank for long.
 */
export function useLoadingTurn(place: RefObject<Element | null>) {
  const [isTurn, setTurn] = useState(false);
  useEffect(() => {
    const box = place.current;
    if (!box) return undefined;
    waiting.set(box, () => setTurn(true));
    observer.observe(box);
    return () => leave(box);
  }, [place]);
  return { isTurn, loaded: () => place.current && leave(place.current) };
}

function loadNext(): void {
  if (loading) return;
  [loading] = [...near].toSorted((one, other) => distanceOf(one) - distanceOf(other));
  if (loading) waiting.get(loading)?.();
}

/** From the top of the window downwards; what has left it there comes last. */
function distanceOf(box: Element): number {
  const { top, bottom } = box.getBoundingClientRect();
  return bottom > 0 ? top : window.innerHeight - bottom;
}

function leave(box: Element): void {
  observer.unobserve(box);
  waiting.delete(box);
  near.delete(box);
  if (loading !== box) return;
  loading = undefined;
  loadNext();
}
