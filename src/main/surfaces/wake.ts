const quietMs = 5000;

/** The computer tells of one waking several times; this passes on the first. */
export function wakeNotice(woke: () => void, now: () => number = Date.now): () => void {
  let last = -Infinity;
  return () => {
    // The clock may have been set back meanwhile.
    if (Math.abs(now() - last) < quietMs) return;
    last = now();
    woke();
  };
}
