/** Where each row or column begins, in pixels; the last entry is where they all end. A hidden one has no size. */
export type Offsets = readonly number[];

/** The first and the last of a run of rows or columns. */
export type Run = readonly [first: number, last: number];

export function offsetsOf(count: number, sizeOf: (index: number) => number): Offsets {
  const offsets = [0];
  for (let index = 0; index < count; index++) offsets.push(offsets[index]! + sizeOf(index));
  return offsets;
}

export function sizeAt(offsets: Offsets, index: number): number {
  return (offsets[index + 1] ?? 0) - (offsets[index] ?? 0);
}

/** The row or column at a position. */
export function indexAt(offsets: Offsets, position: number): number {
  let [low, high] = [0, Math.max(0, offsets.length - 2)];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (offsets[middle]! <= position) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** What to draw for a scroll position: whole blocks, so that a small scroll changes nothing. */
export function visibleRange(
  offsets: Offsets,
  scroll: number,
  viewport: number,
  overscan: number,
  block: number,
): Run {
  const last = offsets.length - 2;
  if (last < 0) return [0, -1];
  const from = Math.max(0, indexAt(offsets, scroll) - overscan);
  const to = indexAt(offsets, scroll + viewport) + overscan;
  return [Math.floor(from / block) * block, Math.min(last, (Math.floor(to / block) + 1) * block - 1)];
}

/** The indexes of a run that have a size. */
export function visibleIndexes(offsets: Offsets, [first, last]: Run): readonly number[] {
  const indexes: number[] = [];
  for (let index = first; index <= last; index++) if (sizeAt(offsets, index) > 0) indexes.push(index);
  return indexes;
}

/** So many visible rows or columns on, or as far as there are any. */
export function stepVisible(offsets: Offsets, from: number, steps: number): number {
  const direction = Math.sign(steps);
  let found = from;
  for (let at = from + direction, left = Math.abs(steps); left > 0; at += direction) {
    if (at < 0 || at > offsets.length - 2) break;
    if (sizeAt(offsets, at) === 0) continue;
    found = at;
    left -= 1;
  }
  return found;
}
