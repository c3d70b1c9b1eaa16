import { useMemo } from "react";
import type { BrowseState } from "~/pages/files/finder/finder-page.tsx";
import { isFileTab } from "~/pages/files/workbench/tab-keys.ts";
import { closedPanel, withFileTab, withFinder, withoutTab, withRenamedTabs } from "./home-panel-changes.ts";
import { filesPaneKey, parseBrowseView, withBrowseDefaults } from "./home-search.ts";
import { useHomeView, useOpenTabs } from "./home-view.ts";

/** The tabs beside a chat, and what can be done with them. */
export interface SidePanel {
  readonly tabs: readonly string[];
  readonly active: string;
  readonly browsed: BrowseState;
  readonly actions: {
    readonly select: (key: string) => void;
    readonly close: (key: string) => void;
    readonly openFile: (key: string) => void;
    readonly browse: (change: (browsed: BrowseState) => BrowseState) => void;
    readonly renameFiles: (rename: (key: string) => string) => void;
  };
}

const noTabs: readonly string[] = [];

/** The panel of the main chat, which the address describes. */
export function useMainPanel(workspaceId: string) {
  const { view, restored, setView } = useHomeView(workspaceId);
  const all = useOpenTabs(restored, noTabs);
  const tabs = useMemo(() => all.filter((key) => key === filesPaneKey || isFileTab(key)), [all]);
  const active =
    tabs.find((key) => key === view.file) ?? tabs.find((key) => key === view.last) ?? tabs.at(-1);
  const browsed = useMemo(() => withBrowseDefaults(view.browse), [view.browse]);
  const actions = useMemo(
    (): SidePanel["actions"] & {
      readonly open: (key: string | undefined) => void;
      collapse: () => void;
    } => ({
      select: (key) => setView({ file: key }),
      close: (key) => setView((before) => withoutTab(before, key)),
      openFile: (key) => setView((before) => withFileTab(before, key)),
      browse: (change) =>
        setView((before) => ({ browse: parseBrowseView(change(withBrowseDefaults(before.browse))) })),
      renameFiles: (rename) => setView((before) => withRenamedTabs(before, rename)),
      open: (key) =>
        setView((before) =>
          key === undefined || key === filesPaneKey ? withFinder(before) : withFileTab(before, key),
        ),
      collapse: () => setView(closedPanel),
    }),
    [setView],
  );
  return {
    panel: { tabs, active: active ?? filesPaneKey, browsed, actions },
    isOpen: view.open,
    isWide: view.wide,
    isRestoring: restored !== undefined,
    setWide: (wide: boolean) => setView({ wide: wide || undefined }),
    open: () => actions.open(active),
    collapse: actions.collapse,
  };
}
