import { useMemo } from "react";
import { useUnsavedEditKeys } from "~/pages/repositories/unsaved-edits.ts";
import type { HomeView } from "~/pages/threads/tabs/home-view.ts";
import { mainPanelOf, mainSearchOf } from "~/pages/threads/tabs/panel-search.ts";
import { emptyPanel, type PanelState, type TabTest } from "~/pages/threads/tabs/side-panel.ts";
import { withUnsavedFiles } from "~/pages/threads/tabs/unsaved-tabs.ts";
import { type PanelKeeper, useKeptPanel } from "./kept-panel.ts";

/**
 * The panel of the main chat. The address describes it, but for what its tabs show that aren't active, and for unsaved
 * edits, which outlast it.
 */
export function useMainPanel(home: HomeView, isUnsaved: TabTest, ownRepositoryId: string): PanelKeeper {
  const unsaved = useUnsavedEditKeys();
  const translation = useMemo(
    () => ({
      id: "main",
      start: emptyPanel,
      read: (...kept: Parameters<typeof mainPanelOf>): PanelState =>
        withUnsavedFiles(mainPanelOf(...kept), ownRepositoryId, unsaved, true),
      write: mainSearchOf,
    }),
    [ownRepositoryId, unsaved],
  );
  return useKeptPanel(home, translation, isUnsaved);
}
