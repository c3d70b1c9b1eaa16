const fallbackMs = 100;

/** Runs on the next display frame, or soon when none comes because the window is hidden; gives the way to call it off. */
export function onNextFrame(run: () => void): () => void {
  const cancel = (): void => {
    clearTimeout(timer);
    if (frame !== undefined) cancelAnimationFrame(frame);
  };
  const first = (): void => {
    cancel();
    run();
  };
  const timer = setTimeout(first, fallbackMs);
  const frame = typeof requestAnimationFrame === "undefined" ? undefined : requestAnimationFrame(first);
  return cancel;
}
