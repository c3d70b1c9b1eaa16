import { useMemo } from "react";
import type { BrowseState } from "~/pages/files/finder/finder-page.tsx";
import type { FinderStep } from "~/pages/files/finder/use-finder-history.ts";
import { isFileTab } from "../live/tabs/tab-keys.ts";
import {
  closedPanel,
  withFileTab,
  withFinder,
  withoutTab,
  withRenamedTabs,
  withTabOrder,
} from "../live/tabs/home-panel-changes.ts";
import {
  filesPaneKey,
  parseBrowseView,
  parsePageTabKey,
  parseResultsTabKey,
  type ResultsPick,
  withBrowseDefaults,
} from "../live/tabs/home-search.ts";
import { useHomeView, useOpenTabs } from "../live/tabs/home-view.ts";

/** The tabs beside a chat, and what can be done with them. */
export interface SidePanel {
  readonly tabs: readonly string[];
  readonly active: string;
  readonly browsed: BrowseState;
  /** They stay the same for as long as the chat does. */
  readonly actions: {
    readonly select: (key: string) => void;
    readonly close: (key: string) => void;
    readonly openFile: (key: string, pick?: ResultsPick) => void;
    /** Shows a folder of a place in the Finder, maybe with one of its files selected. */
    readonly openFolder: (step: FinderStep & { readonly file?: string | undefined }) => void;
    readonly browse: (change: (browsed: BrowseState) => BrowseState) => void;
    readonly renameFiles: (rename: (key: string) => string) => void;
    /** Absent where the tabs keep their order. */
    readonly reorder?: (tabs: readonly string[]) => void;
  };
}

const noTabs: readonly string[] = [];

/** The panel of the main chat, which the address describes, and whether a panel shows at all. */
export function useMainPanel(workspaceId: string) {
  const { view, restored, setView } = useHomeView(workspaceId);
  const all = useOpenTabs(restored, noTabs);
  const tabs = useMemo(
    () =>
      all.filter(
        (key) => key === filesPaneKey || isFileTab(key) || parsePageTabKey(key) || parseResultsTabKey(key),
      ),
    [all],
  );
  const active =
    tabs.find((key) => key === view.file) ?? tabs.find((key) => key === view.last) ?? tabs.at(-1);
  const browsed = useMemo(() => withBrowseDefaults(view.browse), [view.browse]);
  const actions = useMemo(
    (): SidePanel["actions"] => ({
      select: (key) => setView({ file: key }),
      close: (key) => setView((before) => withoutTab(before, key)),
      openFile: (key, pick) => setView((before) => withFileTab(before, key), pick),
      openFolder: (step) => setView((before) => withFinder(before, { ...step, view: before.browse?.view })),
      browse: (change) =>
        setView((before) => ({ browse: parseBrowseView(change(withBrowseDefaults(before.browse))) })),
      renameFiles: (rename) => setView((before) => withRenamedTabs(before, rename)),
      reorder: (order) => setView((before) => withTabOrder(before, order)),
    }),
    [setView],
  );
  const frame = useMemo(
    () => ({
      /** Shows the panel as it was, and at first the Finder. */
      open: () => setView((before) => (before.files?.length ? { side: "open" } : withFinder(before))),
      /** Shows a panel whose tabs the address doesn't know. */
      show: (pick?: ResultsPick) => setView({ side: "open" }, pick),
      collapse: () => setView(closedPanel),
      setWide: (wide: boolean) => setView({ wide: wide || undefined }),
    }),
    [setView],
  );
  return {
    panel: { tabs, active: active ?? filesPaneKey, browsed, actions },
    isOpen: view.open,
    isWide: view.wide,
    isRestoring: restored !== undefined,
    frame,
  };
}
