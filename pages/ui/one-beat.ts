/**
 * Has all that moves without end, such as the signs of running tasks, begin its rounds together. The browser wakes the
 * page at the end of each round: once for all of them, and not once for every task.
 */
export function keepOneBeat(): void {
  let isWaiting = false;
  document.addEventListener("animationstart", () => {
    if (isWaiting) return;
    isWaiting = true;
    // Once for all that begin in a frame: even to name those of one element, the browser sorts all of the page.
    requestAnimationFrame(() => {
      isWaiting = false;
      for (const animation of document.getAnimations()) {
        const isEndless = animation.effect?.getTiming().iterations === Infinity;
        if (isEndless && animation.startTime !== 0) animation.startTime = 0;
      }
    });
  });
}
