import { useCallback, useEffect, useMemo } from "react";
import { useUnsavedEditKeys } from "~/pages/repositories/unsaved-edits.ts";
import type { HomeView } from "~/pages/threads/tabs/home-view.ts";
import { mainPanelOf, mainSearchOf, spacePanelOf, spaceSearchOf } from "~/pages/threads/tabs/panel-search.ts";
import {
  changePanel,
  emptyPanel,
  openFinder,
  type PanelChange,
  parseTab,
  type PanelState,
  type TabTest,
} from "~/pages/threads/tabs/side-panel.ts";
import { withUnsavedFiles } from "~/pages/threads/tabs/unsaved-tabs.ts";
import { type PanelKeeper, useKeptPanel } from "./kept-panel.ts";

/** The panel of a Space's chat. Its tabs last as long as the Space is on screen, or hold unsaved edits. */
export function useSpacePanel(
  home: HomeView,
  isUnsaved: TabTest,
  spaceId: string,
  repositoryId: string | undefined,
): PanelKeeper {
  const unsaved = useUnsavedEditKeys();
  const translation = useMemo(
    () => ({
      id: spaceId,
      start: emptyPanel,
      read(...kept: Parameters<typeof spacePanelOf>): PanelState {
        const known = spacePanelOf(...kept);
        const panel = repositoryId ? withUnsavedFiles(known, repositoryId, unsaved) : known;
        return { ...panel, browse: { ...panel.browse, project: spaceId } };
      },
      write: spaceSearchOf,
    }),
    [spaceId, repositoryId, unsaved],
  );
  const { panel, change: changeHere } = useKeptPanel(home, translation, isUnsaved);
  const { setSearch } = home;
  const change = useCallback(
    (...changes: readonly PanelChange[]): void => {
      const away = changes.find((one) => leadsOutOf(spaceId, one));
      if (!away) changeHere(...changes);
      // The Space doesn't have this folder, so it opens beside the main chat.
      else
        setSearch(
          (search) => ({
            ...mainSearchOf(changePanel(mainPanelOf(search, emptyPanel, isUnsaved), away, isUnsaved)),
            space: undefined,
          }),
          { push: true },
        );
    },
    [spaceId, changeHere, setSearch, isUnsaved],
  );
  useAskedTab(home, spaceId, change);
  return useMemo(() => ({ panel, change }), [panel, change]);
}

function leadsOutOf(spaceId: string, change: PanelChange): boolean {
  const project = change.type === "open" ? change.browse?.project : undefined;
  return project !== undefined && project !== spaceId;
}

/** A link into a Space may name a folder and a tab, which open once. */
function useAskedTab({ search }: HomeView, spaceId: string, change: PanelKeeper["change"]): void {
  const { spaceTab, spaceFolder } = search;
  useEffect(() => {
    if (!spaceId || (!spaceTab && !spaceFolder)) return;
    const tab = spaceTab && parseTab(spaceTab);
    change(
      ...(spaceFolder ? [{ ...openFinder, browse: { project: spaceId, folder: spaceFolder } }] : []),
      ...(tab ? [{ type: "open", tab } as const] : []),
    );
  }, [spaceId, spaceTab, spaceFolder, change]);
}
