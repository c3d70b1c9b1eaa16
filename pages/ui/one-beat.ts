/**
 * Has all that moves without end, such as the signs of running tasks, begin its rounds together. The browser wakes the
 * page at the end of each round: once for all of them, and not once for every task.
 */
export function keepOneBeat(): void {
  document.addEventListener("animationstart", ({ target }) => {
    for (const animation of (target as Element).getAnimations({ subtree: true })) {
      const isEndless = animation.effect?.getTiming().iterations === Infinity;
      if (isEndless && animation.startTime !== 0) animation.startTime = 0;
    }
  });
}
