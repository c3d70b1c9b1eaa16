/*
 * Holds the state of a search through a workbook and gives its user the matches and the ways to
 * move among them. A single entry holds everything, and its absence means that the search is
 * closed. The query shows at once, while the pattern and the matches follow from a deferred copy
 * of it, so a slow search doesn't hold up typing.
 */
import { useDeferredValue, useMemo, useState } from "react";
import type { FindCount } from "~/pages/viewers/find/find-count.ts";
import { findCells, findPattern, foundLimit } from "./find-cells.ts";
import type { ShownSheet } from "./shown-sheet.ts";

interface FindEntry {
  /** As it was typed. */
  readonly query: string;
  readonly onlyMatches: boolean;
  /** The current match; -1 before the first step. */
  readonly at: number;
}

type Found = ReturnType<typeof findCells>[number];
export type SheetFindState = ReturnType<typeof useSheetFind>;

const opened: FindEntry = { query: "", onlyMatches: false, at: -1 };

/** Finds a text in all sheets of a workbook. Typing goes before searching. */
export function useSheetFind(sheets: readonly ShownSheet[], onFound: (cell: Found) => void) {
  const [state, setState] = useState<FindEntry>();
  const query = state?.query.trim() ?? "";
  const searched = useDeferredValue(query);
  const pattern = useMemo(() => findPattern(searched), [searched]);
  const matches = useMemo(() => findCells(sheets, pattern), [sheets, pattern]);
  const total = matches.length;
  // While the deferred text lags behind, `matches` still belongs to the earlier query, so
  // "reading" is told instead of a count.
  const found: FindCount =
    query === ""
      ? undefined
      : query === searched
        ? { at: state?.at ?? -1, total, more: total === foundLimit }
        : "reading";
  const change = (next: Partial<FindEntry>) => setState((last = opened) => ({ ...last, ...next }));
  return {
    isOpen: state !== undefined,
    query: state?.query ?? "",
    /** Only while it is open. */
    pattern: state && pattern,
    onlyMatches: state?.onlyMatches === true,
    found,
    canStep: total > 0,
    // Starts a blank entry when closed, but leaves the query and the place alone when already
    // open.
    open: () => change({}),
    close: () => setState(undefined),
    setQuery: (next: string) => change({ query: next, at: -1 }),
    // Unlike `change`, this doesn't open a closed search.
    setOnlyMatches: (next: boolean) => setState((last) => last && { ...last, onlyMatches: next }),
    step: (by: 1 | -1) => {
      const at = state?.at ?? -1;
      // Of 5 matches, a step forward from 4 gives (4 + 1 + 5) % 5 = 0, and one back from 0 gives
      // 4. Before the first step, forward starts at the first match and back at the last. There
      // has to be a match, which `canStep` tells.
      const next = at < 0 ? (by > 0 ? 0 : total - 1) : (at + by + total) % total;
      change({ at: next });
      onFound(matches[next]!);
    },
  };
}
