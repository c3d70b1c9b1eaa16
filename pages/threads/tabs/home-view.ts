import { useQuery } from "@tanstack/react-query";
import { useRouter, useSearch } from "@tanstack/react-router";
import { useCallback, useEffect, useMemo, useState } from "react";
import { sessionQuery } from "~/pages/api/queries.ts";
import { useActiveWorkspaceId } from "~/pages/base/active-ids.ts";
import type { Browse } from "~/pages/repositories/browse-view.ts";
import { type HomePanelSearch, pickHomeView } from "./home-search.ts";
import { mainPanelOf, mainSearchOf, type PanelSearch, pickPanelSearch } from "./panel-search.ts";
import {
  rememberedSpace,
  rememberedView,
  rememberResults,
  rememberSpace,
  rememberView,
  type ViewPlace,
} from "./remembered-views.ts";
import { changePanel, emptyPanel, parseTab, type Tab } from "./side-panel.ts";
import { useUnsavedTabs } from "./unsaved-tabs.ts";

export interface HomeView {
  /** Under which the view is kept; nothing until it is known who looks at it. */
  readonly place: ViewPlace | undefined;
  readonly search: PanelSearch;
  /** The last view, while it is being put back into the address. */
  readonly restored: HomePanelSearch | undefined;
  /** With `push`, the way back leads to how it was before. */
  readonly setSearch: (
    change: (before: PanelSearch) => PanelSearch,
    options?: { readonly push: boolean },
  ) => void;
}

/** What the home's address tells of its side panel. A home that opens without one gets the last one back. */
export function useHomeView(workspaceId: string): HomeView {
  const router = useRouter();
  const address = useSearch({ strict: false, select: pickPanelSearch, structuralSharing: true });
  const isSet = Object.keys(pickHomeView(address)).length > 0;
  const place = useViewPlace(workspaceId);
  const restored = useRestored(place, isSet);
  const setSearch = useCallback(
    (change: (before: PanelSearch) => PanelSearch, { push } = { push: false }): void => {
      // What was begun here, such as the move of a file, may end when the person is long on another page. They find it
      // when they come back.
      if (router.latestLocation.pathname !== "/") {
        const left = (place && rememberedView(place)) ?? {};
        if (place) rememberView(place, pickHomeView({ ...left, ...change(left) }));
        return;
      }
      void router.navigate({
        to: "/",
        search: (before) => ({ ...before, ...change(before) }),
        replace: !push,
        resetScroll: false,
      });
    },
    [router, place],
  );
  useEffect(() => {
    if (restored) setSearch(() => restored);
  }, [restored, setSearch]);
  const search = useMemo(() => ({ ...address, ...restored }), [address, restored]);
  return { place, search, restored, setSearch };
}

/** What the address lacked when this place was opened, until the address has it. */
function useRestored(place: ViewPlace | undefined, isSet: boolean): HomePanelSearch | undefined {
  const key = place ? `${place.userId}.${place.workspaceId}` : "";
  const [opened, setOpened] = useState<{ readonly key: string; readonly view?: HomePanelSearch | undefined }>(
    {
      key: "",
    },
  );
  if (key !== opened.key) setOpened({ key, view: isSet || !place ? undefined : rememberedView(place) });
  // Once the address has a panel it decides alone, also when the person closes all of it later.
  else if (isSet && opened.view) setOpened({ key });
  return isSet || key !== opened.key ? undefined : opened.view;
}

interface RememberHomeViewProps {
  readonly workspaceId: string;
  /** The last view is being put back, and the address doesn't show it yet. */
  readonly restoring: boolean;
  /** Those of the main chat's panel. */
  readonly tabs: readonly Tab[];
}

/** Keeps the home as it is now for the next time. */
export function RememberHomeView({ workspaceId, restoring, tabs }: RememberHomeViewProps): null {
  const place = useViewPlace(workspaceId);
  const isActive = useActiveWorkspaceId() === workspaceId;
  const space = useSearch({ strict: false, select: (search) => search.space });
  const search = usePanelSearch();
  useEffect(() => {
    if (place && isActive) rememberSpace(place, space);
  }, [place, isActive, space]);
  useEffect(() => {
    if (place && isActive && !restoring) rememberView(place, search);
  }, [place, isActive, restoring, search]);
  useEffect(() => {
    if (place && isActive && !restoring && space === undefined) rememberResults(place, tabs);
  }, [place, isActive, restoring, space, tabs]);
  return null;
}

/** Makes searches of "/" that open the workspace as it was left. */
export function useWorkspaceViewLinks(workspaceId: string) {
  const place = useViewPlace(workspaceId);
  const isUnsaved = useUnsavedTabs(workspaceId);
  return useMemo(
    () => ({
      lastSpace: (): string | undefined => place && rememberedSpace(place),
      /** With a tab, it is added and shown; `browse` says where the file browser goes. */
      view: (key?: string, browse?: Browse): HomePanelSearch => {
        const stored = (place && rememberedView(place)) ?? {};
        const before = { ...stored, browse: { ...stored.browse, ...browse } };
        const tab = key === undefined ? undefined : parseTab(key);
        if (!tab) return pickHomeView({ ...before, side: "open" });
        const panel = mainPanelOf(before, emptyPanel, isUnsaved);
        return pickHomeView(mainSearchOf(changePanel(panel, { type: "open", tab }, isUnsaved)));
      },
    }),
    [place, isUnsaved],
  );
}

function usePanelSearch(): HomePanelSearch {
  return useSearch({ strict: false, select: pickHomeView, structuralSharing: true });
}

/** Under which a workspace's view is kept; nothing until it is known who looks at it. */
export function useViewPlace(workspaceId: string): ViewPlace | undefined {
  const { data: userId } = useQuery({ ...sessionQuery, select: ({ user }) => user?.id });
  return useMemo(() => (userId && workspaceId ? { userId, workspaceId } : undefined), [userId, workspaceId]);
}
