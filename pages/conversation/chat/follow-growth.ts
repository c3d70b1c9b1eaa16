/** A row, and how far from the top of the content it begins. */
export interface Place {
  readonly row: unknown;
  readonly top: number;
}

/** The rows that tell where a list has grown. */
export interface Places {
  /** Can stand at the top of the view: the person's last message, or the day that began after it. */
  readonly head?: Place | undefined;
  /** The last one that can be seen. */
  readonly last?: Place | undefined;
}

/** What was seen of a list at one moment, in pixels. */
export interface Measurement extends Places {
  /** By how much the content, with the blank space at its end, is longer than the view. */
  readonly overflow: number;
}

interface Followed {
  /** Where the view goes, so that what stands at its end stays in its place. */
  readonly position: number;
  /** The blank room at the end that is left, or that takes the place of what went away. */
  readonly room: number;
  /** How far the last row went down by itself. */
  readonly move: number;
}

/**
 * Follows the end of a list from one measurement to the next, which has seen the same blank room. The browser may have
 * moved the view since, so what counts is where it stood before.
 */
export function followGrowth(
  before: Measurement,
  now: Measurement,
  { scrollTop, room }: { readonly scrollTop: number; readonly room: number },
): Followed {
  const shrink = Math.max(0, reachOf(before.overflow) - reachOf(now.overflow));
  const growthAbove = moveOf(before.head, now.head);
  const move = moveOf(before.last, now.last, growthAbove);
  const absorbed = Math.min(room, Math.max(0, move));
  const wanted = scrollTop + growthAbove + move - absorbed;
  const missing = Math.min(wanted - reachOf(now.overflow - absorbed), shrink);
  const left = Math.max(0, room - absorbed + missing);
  return { position: Math.min(wanted, reachOf(now.overflow + left - room)), room: left, move };
}

/** The last position, down to a whole pixel: the browser may end a fraction before the content does. */
export function reachOf(overflow: number): number {
  return Math.max(0, Math.floor(overflow));
}

/** How far a row has moved down, beyond what everything has; nothing when another one has taken its place. */
function moveOf(before: Place | undefined, now: Place | undefined, common = 0): number {
  return before && now && before.row === now.row ? now.top - before.top - common : 0;
}
