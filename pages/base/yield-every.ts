/** Awaited often in long work: it may let the page do something else first. */
export type Step = () => Promise<void> | void;

const turnMs = 8;

/** A step that leaves the page no longer than a few milliseconds without a turn. */
export function yieldEvery(): Step {
  let last = performance.now();
  return async () => {
    if (performance.now() - last < turnMs) return;
    await new Promise((resolve) => {
      setTimeout(resolve, 0);
    });
    last = performance.now();
  };
}
