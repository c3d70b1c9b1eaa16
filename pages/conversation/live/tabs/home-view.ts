import { useQuery } from "@tanstack/react-query";
import { useNavigate, useSearch } from "@tanstack/react-router";
import { useCallback, useEffect, useMemo, useState } from "react";
import { sessionQuery } from "~/pages/api/queries.ts";
import { useActiveWorkspaceId } from "../data/active-workspace.ts";
import {
  type Browse,
  filesPaneKey,
  type HomePanelSearch,
  mostPanes,
  parseBrowseView,
  pickHomeView,
  type ResultsPick,
  resultsSearchReset,
} from "./home-search.ts";
import {
  rememberedSpace,
  rememberedView,
  rememberSpace,
  rememberView,
  type ViewPlace,
} from "./remembered-views.ts";

type Change = HomePanelSearch | ((view: HomePanelSearch) => HomePanelSearch);

/** The side panel's state, which lives in the address. A home that opens without one gets the last one back. */
export function useHomeView(workspaceId: string) {
  const navigate = useNavigate();
  const search = usePanelSearch();
  const isSet = Object.keys(search).length > 0;
  const restored = useRestored(usePlace(workspaceId), isSet);
  const setView = useCallback(
    (change: Change, pick?: ResultsPick): void => {
      void navigate({
        to: "/",
        search: (before) => {
          const next = {
            ...before,
            ...(typeof change === "function" ? change(pickHomeView(before)) : change),
          };
          return next.file === before.file && !pick ? next : { ...next, ...resultsSearchReset, ...pick };
        },
        replace: true,
        resetScroll: false,
      });
    },
    [navigate],
  );
  useEffect(() => {
    if (restored) setView(restored);
  }, [restored, setView]);

  const view = useMemo(() => {
    const { files = [], file, wide = false, side, browse } = search;
    const last = file !== undefined && files.includes(file) ? undefined : files.at(-1);
    return { files: files.toSorted(), last, file, wide, open: side === "open", browse, set: isSet };
  }, [search, isSet]);
  return { view, restored, setView };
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
  // From then on the address rules, also when the person has emptied the panel.
  else if (isSet && opened.view) setOpened({ key });
  return isSet || key !== opened.key ? undefined : opened.view;
}

/** The keys of the panel's tabs, in the order in which they stand. */
export function useOpenTabs(
  restored: HomePanelSearch | undefined,
  fallback: readonly string[],
): readonly string[] {
  const { files } = usePanelSearch();
  return restored?.files ?? files ?? fallback;
}

interface RememberHomeViewProps {
  readonly workspaceId: string;
  /** The last view is being put back, and the address doesn't show it yet. */
  readonly restoring: boolean;
}

/** Keeps the home as it is now for the next time. */
export function RememberHomeView({ workspaceId, restoring }: RememberHomeViewProps): null {
  const place = usePlace(workspaceId);
  const isActive = useActiveWorkspaceId() === workspaceId;
  const space = useSearch({ strict: false, select: (search) => search.space });
  const search = usePanelSearch();
  useEffect(() => {
    if (place && isActive) rememberSpace(place, space);
  }, [place, isActive, space]);
  useEffect(() => {
    if (place && isActive && !restoring) rememberView(place, search);
  }, [place, isActive, restoring, search]);
  return null;
}

/** Makes searches of "/" that open the workspace as it was left. */
export function useWorkspaceViewLinks(workspaceId: string) {
  const place = usePlace(workspaceId);
  return useMemo(
    () => ({
      lastSpace: (): string | undefined => place && rememberedSpace(place),
      /** With a tab, it is added and shown; `browse` says where the file browser goes. */
      view: (tab?: string, browse?: Browse): HomePanelSearch => {
        const stored = (place && rememberedView(place)) ?? {};
        return pickHomeView({
          ...stored,
          side: "open",
          ...(tab !== undefined && { files: withTab(stored.files ?? [], tab), file: tab }),
          ...(browse && { browse: parseBrowseView({ ...stored.browse, ...browse }) }),
        });
      },
    }),
    [place],
  );
}

function withTab(files: readonly string[], tab: string): readonly string[] {
  if (files.includes(tab)) return files;
  return tab === filesPaneKey ? [tab, ...files].slice(0, mostPanes) : [...files, tab].slice(-mostPanes);
}

function usePanelSearch(): HomePanelSearch {
  return useSearch({ strict: false, select: pickHomeView, structuralSharing: true });
}

function usePlace(workspaceId: string): ViewPlace | undefined {
  const { data: userId } = useQuery({ ...sessionQuery, select: ({ user }) => user?.id });
  return useMemo(() => (userId && workspaceId ? { userId, workspaceId } : undefined), [userId, workspaceId]);
}
