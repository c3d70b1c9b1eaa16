import { useCallback, useLayoutEffect, useMemo, useRef, useState } from "react";
import {
  changePanel,
  type PanelChange,
  type PanelState,
  type TabTest,
} from "~/pages/threads/tabs/side-panel.ts";

/** Where a side panel is kept, and the one way to change it. */
export interface PanelKeeper {
  readonly panel: PanelState;
  /** Stays the same for as long as the screen does. */
  readonly change: (...changes: readonly PanelChange[]) => void;
}

/** The part of an address that describes a panel. */
interface PanelAddress<Search> {
  readonly search: Search;
  readonly setSearch: (change: (before: Search) => Search, options?: { readonly push: boolean }) => void;
}

interface Translation<Search> {
  /** Whose panel it is: another one starts afresh. */
  readonly id: string;
  readonly start: PanelState;
  /** `kept` has what the address has no room for. */
  readonly read: (search: Search, kept: PanelState, isUnsaved: TabTest) => PanelState;
  readonly write: (panel: PanelState, before: Search) => Search;
}

/** Keeps a panel in the address, and for as long as the screen shows what that has no room for. */
export function useKeptPanel<Search>(
  { search, setSearch }: PanelAddress<Search>,
  { id, start, read, write }: Translation<Search>,
  isUnsaved: TabTest,
): PanelKeeper {
  const [state, setState] = useState({ id, panel: start });
  const kept = state.id === id ? state.panel : start;
  const panel = useMemo(() => read(search, kept, isUnsaved), [read, search, kept, isUnsaved]);
  const live = useRef({ id, kept, read, write, isUnsaved, isWide: false });
  useLayoutEffect(() => {
    live.current = { id, kept, read, write, isUnsaved, isWide: panel.isWide };
  });
  const change = useCallback(
    (...changes: readonly PanelChange[]): void => {
      const now = live.current;
      let next = now.kept;
      const apply = (before: Search): Search => {
        next = changes.reduce(
          (changed, one) => changePanel(changed, one, now.isUnsaved),
          now.read(before, now.kept, now.isUnsaved),
        );
        return now.write(next, before);
      };
      // Each result that is picked is a step in the history, to which Back returns. Not so while the panel covers the
      // chat.
      setSearch(apply, { push: !now.isWide && changes.some(({ type }) => type === "pick") });
      now.kept = next;
      setState({ id: now.id, panel: next });
    },
    [setSearch],
  );
  return useMemo(() => ({ panel, change }), [panel, change]);
}
