import { useMemo, useState } from "react";
import { useUnsavedEditKeys } from "~/pages/repositories/unsaved-edits.ts";
import type { HomeView } from "~/pages/threads/tabs/home-view.ts";
import { mainPanelOf, mainSearchOf } from "~/pages/threads/tabs/panel-search.ts";
import { rememberedResults } from "~/pages/threads/tabs/remembered-views.ts";
import { emptyPanel, type PanelState, type TabTest } from "~/pages/threads/tabs/side-panel.ts";
import { withUnsavedFiles } from "~/pages/threads/tabs/unsaved-tabs.ts";
import { type PanelKeeper, useKeptPanel } from "./kept-panel.ts";

/**
 * The panel of the main chat. The address describes it, but for what its tabs show that aren't active, and for unsaved
 * edits, which outlast it.
 */
export function useMainPanel(home: HomeView, isUnsaved: TabTest, ownRepositoryId: string): PanelKeeper {
  const unsaved = useUnsavedEditKeys();
  const [start] = useState(() => ({
    ...emptyPanel,
    tabs: home.place ? rememberedResults(home.place) : [],
  }));
  const translation = useMemo(
    () => ({
      id: "main",
      start,
      read: (...kept: Parameters<typeof mainPanelOf>): PanelState =>
        withUnsavedFiles(mainPanelOf(...kept), ownRepositoryId, unsaved, true),
      write: mainSearchOf,
    }),
    [start, ownRepositoryId, unsaved],
  );
  return useKeptPanel(home, translation, isUnsaved);
}
