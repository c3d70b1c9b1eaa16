import { useRouter, useRouterState } from "@tanstack/react-router";
import { useState } from "react";

interface PlaceEntry {
  readonly place: string;
  readonly href: string;
}

interface PlaceList {
  readonly entries: readonly PlaceEntry[];
  readonly current: number;
  /** The entry that the person is on the way to. */
  readonly jump?: number;
}

const longest = 99;

export const noPlaces: PlaceList = { entries: [], current: -1 };

/** The list after the person has come to a place, by a jump through the list or on their own. */
export function visited(list: PlaceList, entry: PlaceEntry): PlaceList {
  const { entries, current, jump } = list;
  if (jump !== undefined) return { entries: entries.with(jump, entry), current: jump };
  const here = entries[current];
  // Moves within a place, such as opening a file beside the chat, are no steps of their own.
  if (here?.place === entry.place)
    return here.href === entry.href ? list : { entries: entries.with(current, entry), current };
  const kept = [...entries.slice(Math.max(0, current + 1 - longest), current + 1), entry];
  return { entries: kept, current: kept.length - 1 };
}

interface PlaceHistory {
  /** Present while there is somewhere to go. */
  readonly back: (() => void) | undefined;
  readonly forward: (() => void) | undefined;
}

/** Where the person has been, place by place rather than address by address. */
export function usePlaceHistory(): PlaceHistory {
  const router = useRouter();
  const { place, href } = useRouterState({
    select: ({ resolvedLocation, location }) => {
      const { pathname, search, href: address } = resolvedLocation ?? location;
      return { place: search.space ? `${pathname}?space=${search.space}` : pathname, href: address };
    },
    structuralSharing: true,
  });
  const [list, setList] = useState(noPlaces);
  const [seen, setSeen] = useState("");
  if (seen !== href) {
    setSeen(href);
    setList(visited(list, { place, href }));
  }

  const stepTo = (index: number): (() => void) | undefined => {
    const entry = list.entries[index];
    if (!entry) return undefined;
    return () => {
      if (entry.href === href) {
        setList({ entries: list.entries, current: index });
        return;
      }
      setList({ ...list, jump: index });
      router.history.push(entry.href);
    };
  };
  return { back: stepTo(list.current - 1), forward: stepTo(list.current + 1) };
}
