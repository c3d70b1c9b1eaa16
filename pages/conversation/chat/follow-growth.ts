/** A row, and how far from the top of the content it begins. */
export interface Place {
  readonly row: unknown;
  readonly top: number;
}

/** What was seen of a list at one moment, in pixels. */
export interface Measurement {
  readonly scrollTop: number;
  /** By how much the content, with the blank space at its end, is longer than the view. */
  readonly overflow: number;
  /** The last row that can be seen. */
  readonly last: Place | undefined;
}

interface Followed {
  /** Where the view goes, so that what stands at its end stays in its place. */
  readonly position: number;
  /** The blank room at the end that is left, or that takes the place of what went away. */
  readonly room: number;
  /** How far the last row went down by itself. */
  readonly move: number;
}

/** Follows the end of a list from one measurement to the next, which has seen the same blank room. */
export function followGrowth(
  before: Measurement,
  now: Measurement,
  { growthAbove, room }: { readonly growthAbove: number; readonly room: number },
): Followed {
  const shrink = Math.max(0, reachOf(before.overflow) - reachOf(now.overflow));
  // When the content ends above where the view did, the browser has already moved the view up.
  const base = shrink > 0 ? Math.max(now.scrollTop, before.scrollTop) : now.scrollTop;
  const lastBefore = before.last?.row === now.last?.row ? before.last : undefined;
  const move = lastBefore && now.last ? now.last.top - lastBefore.top - growthAbove : 0;
  const absorbed = Math.min(room, Math.max(0, move));
  const wanted = base + growthAbove + move - absorbed;
  const missing = Math.min(wanted - reachOf(now.overflow - absorbed), shrink);
  const left = Math.max(0, room - absorbed + missing);
  return { position: Math.min(wanted, reachOf(now.overflow + left - room)), room: left, move };
}

/** The last position, down to a whole pixel: the browser may end a fraction before the content does. */
export function reachOf(overflow: number): number {
  return Math.max(0, Math.floor(overflow));
}
