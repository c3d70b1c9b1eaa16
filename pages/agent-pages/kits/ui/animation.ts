/**
 * Holds what moving parts share: an easing curve, the check whether motion is wanted, and promises
 * to wait on.
 */
export const easing = "cubic-bezier(0.22, 1, 0.36, 1)";

/**
 * The list is live, so reading matches at each call follows a setting that changes while the page
 * is open.
 */
const stillness = window.matchMedia("(prefers-reduced-motion: reduce)");

export function wantsStillness(): boolean {
  return stillness.matches;
}

export function mayAnimate(element: Element | null | undefined): element is Element {
  return Boolean(element?.isConnected) && !wantsStillness();
}

export function sleep(milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    setTimeout(resolve, milliseconds);
  });
}

export function nextFrame(): Promise<number> {
  return new Promise((resolve) => {
    requestAnimationFrame(resolve);
  });
}

/** Waits until everything that moves in the element, and ever ends, has ended. */
export async function settle(element: Element): Promise<void> {
  // An endless animation has an endTime of Infinity and would keep the wait from ever ending, so
  // it is left out, as is one without an effect.
  const ending = element.getAnimations({ subtree: true }).filter(({ playState, effect }) => {
    return playState === "running" && Number.isFinite(effect?.getComputedTiming().endTime ?? Infinity);
  });
  // A cancelled animation rejects its finished promise, which must not make settle fail.
  await Promise.allSettled(ending.map(({ finished }) => finished));
}
