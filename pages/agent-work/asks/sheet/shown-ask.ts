/** One thing that the agent waits for from the person, as the sheet places it. */
export interface PlacedAsk {
  readonly key: string;
  /** Changes when there is more to it than before. */
  readonly latest?: string;
  /** The key under which it stood while the agent was still writing it. */
  readonly draftKey?: string;
}

/** What the sheet remembers of the asks and of what the person did with it. */
interface ShownAsk {
  /** What was there at the last look. */
  readonly seen: ReadonlySet<string>;
  /** The key of the ask on top; empty before the first one. */
  readonly current: string;
  /** Its place in the list, for when it goes. */
  readonly index: number;
  readonly collapsed: boolean;
  /** How often something came to the top by itself: a press may still have been meant for what was there before. */
  readonly arrivals: number;
  /** The ask that was last brought forward from elsewhere. */
  readonly focused: string;
}

export const noAskShown: ShownAsk = {
  seen: new Set(),
  current: "",
  index: 0,
  collapsed: false,
  arrivals: 0,
  focused: "",
};

/**
 * Follows the list of asks. What is new opens a collapsed sheet but leaves an open one where it is; when the
 * current ask goes, the next one takes its place. Gives the same value back when nothing changes.
 */
export function followAsks(state: ShownAsk, asks: readonly PlacedAsk[], focus = ""): ShownAsk {
  let { seen, index, collapsed, arrivals, focused } = state;
  const written = asks.find(({ draftKey }) => draftKey === state.current);
  let current = written?.key ?? state.current;
  // What has been read as it was written doesn't come a second time, unless its sheet was closed meanwhile.
  const before = collapsed ? state.current : current;
  const hasGrown = !written && asks.some((ask) => ask.key === current && !seen.has(signature(ask)));
  const newest = asks.find((ask) => !seen.has(signature(ask)));
  if (newest) {
    seen = new Set(asks.map(signature));
    if (collapsed || !asks.some(({ key }) => key === current)) {
      current = newest.key;
      collapsed = false;
    }
  }
  // Forgotten in between, so that the same ask comes forward again when it is named a second time.
  if (!focus) focused = "";
  else if (focus !== focused && asks.some(({ key }) => key === focus)) {
    focused = current = focus;
    collapsed = false;
  }
  const isLed = focused !== state.focused && current === focused;
  const place = asks.findIndex(({ key }) => key === current);
  if (place >= 0) index = place;
  else if (asks.length > 0) {
    index = Math.min(index, asks.length - 1);
    current = asks[index]!.key;
  }
  if (hasGrown || (current !== before && !isLed)) arrivals += 1;
  const isSame =
    seen === state.seen &&
    current === state.current &&
    index === state.index &&
    collapsed === state.collapsed &&
    arrivals === state.arrivals &&
    focused === state.focused;
  return isSame ? state : { seen, current, index, collapsed, arrivals, focused };
}

function signature({ key, latest = "" }: PlacedAsk): string {
  return `${key} ${latest}`;
}

/** Who waits, for the chip of a collapsed sheet. `asks` is never empty. */
export function waitingText(asks: readonly { readonly sessionId: string; readonly who: string }[]): string {
  const [one, other, ...more] = new Map(asks.map(({ sessionId, who }) => [sessionId, who])).values();
  if (more.length > 0) return `${asks.length} asks waiting`;
  return other === undefined ? `${one} needs you` : `${one} and ${other} need you`;
}
