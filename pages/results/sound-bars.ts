const lowest = 0.12;

/** The heights of so many bars for a sound, from 0 to 1; the loudest reaches the top. */
export function soundBars(peaks: ArrayLike<number>, count: number): readonly number[] {
  const loudest = Array.from({ length: count }, (_, bar) => {
    const from = Math.min(Math.floor((bar * peaks.length) / count), peaks.length - 1);
    const to = Math.max(from + 1, Math.ceil(((bar + 1) * peaks.length) / count));
    return Math.max(...Array.from({ length: to - from }, (_unused, index) => peaks[from + index] ?? 0));
  });
  const top = Math.max(...loudest) || 1;
  return loudest.map((peak) => Math.max(lowest, peak / top));
}

/** Stands for a sound of which nothing is known. */
export function waitingBars(count: number): readonly number[] {
  return Array.from({ length: count }, (_, bar) => 0.25 + 0.15 * Math.sin(0.9 * bar));
}
