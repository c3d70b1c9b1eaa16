import { type AnyRouter, useRouter } from "@tanstack/react-router";
import { useLayoutEffect, useState } from "react";

interface PlaceEntry {
  readonly place: string;
  readonly href: string;
}

interface PlaceList {
  readonly entries: readonly PlaceEntry[];
  readonly current: number;
  /** The entry that the person is on the way to. */
  readonly jump?: number;
  /** The current entry before a step within its place. */
  readonly left?: PlaceEntry | undefined;
}

const longest = 99;

export const noPlaces: PlaceList = { entries: [], current: -1 };

/** The list after the person has come to a place, by a jump through the list or on their own. */
export function visited(list: PlaceList, entry: PlaceEntry): PlaceList {
  const { entries, current, jump = -1 } = list;
  if (entries[jump]?.href === entry.href) return replaced({ entries, current: jump }, entry);
  // Moves within a place, such as opening a file beside the chat, are no steps of their own.
  if (entries[current]?.place === entry.place) return { ...replaced(list, entry), left: entries[current] };
  const kept = [...entries.slice(Math.max(0, current + 1 - longest), current + 1), entry];
  return { entries: kept, current: kept.length - 1 };
}

/** The list after an address has taken the place of the current one, such as a link's that led there. */
export function replaced({ entries, current, left }: PlaceList, entry: PlaceEntry): PlaceList {
  // The step led out of the place after all.
  if (left && left.place !== entry.place)
    return visited({ entries: entries.with(current, left), current }, entry);
  // It may have led back to where the person was before.
  const isSame = (index: number): boolean => entries[index]?.place === entry.place;
  const before = entries.slice(0, Math.max(0, isSame(current - 1) ? current - 1 : current));
  const after = entries.slice(isSame(current + 1) ? current + 2 : current + 1);
  return { entries: [...before, entry, ...after], current: before.length };
}

interface PlaceHistory {
  /** Present while there is somewhere to go. */
  readonly back: (() => void) | undefined;
  readonly forward: (() => void) | undefined;
}

/** Where the person has been, place by place rather than address by address. */
export function usePlaceHistory(): PlaceHistory {
  const router = useRouter();
  const { history } = router;
  const [list, setList] = useState(() => replaced(noPlaces, currentEntry(router)));
  useLayoutEffect(() => {
    const follow = (step: typeof visited): void => setList((before) => step(before, currentEntry(router)));
    // A page may have passed on to another one already.
    follow(replaced);
    return history.subscribe(({ action }) => follow(action.type === "REPLACE" ? replaced : visited));
  }, [router, history]);

  const stepTo = (index: number): (() => void) | undefined => {
    const entry = list.entries[index];
    if (!entry) return undefined;
    return () => {
      setList({ ...list, jump: index });
      history.push(entry.href);
    };
  };
  return { back: stepTo(list.current - 1), forward: stepTo(list.current + 1) };
}

function currentEntry({ history, options }: AnyRouter): PlaceEntry {
  const { pathname, search, href } = history.location;
  const { space } = options.parseSearch(search) as { readonly space?: string };
  return { place: space ? `${pathname}?space=${space}` : pathname, href };
}
