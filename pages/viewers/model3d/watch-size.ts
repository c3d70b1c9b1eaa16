const pauseMs = 150;
const shapeChange = 0.01;

/**
 * Calls `fit` at once for a single change of size and for a new shape; many small ones, as of a dragged edge, wait
 * until they are over. Returns the function that stops watching.
 */
export function watchSize(container: HTMLElement, fit: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let changedMs = 0;
  let fittedAspect = 0;
  const sizes = new ResizeObserver(() => {
    const aspect = container.clientWidth / container.clientHeight;
    const fitNow = () => {
      fittedAspect = aspect;
      fit();
    };
    const now = performance.now();
    const isSingle = now - changedMs > pauseMs;
    changedMs = now;
    clearTimeout(timer);
    if (isSingle || Math.abs(aspect / fittedAspect - 1) > shapeChange) fitNow();
    else timer = setTimeout(fitNow, pauseMs);
  });
  sizes.observe(container);
  return () => {
    clearTimeout(timer);
    sizes.disconnect();
  };
}
