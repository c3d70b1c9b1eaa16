import { useNavigate, useSearch } from "@tanstack/react-router";
import { useEffect, useMemo, useState } from "react";
import type { BrowseState } from "~/pages/files/finder/finder-page.tsx";
import { browseViewDefaults, filesPaneKey } from "../live/tabs/home-search.ts";
import type { SidePanel } from "./use-main-panel.ts";

interface SpaceTabs {
  readonly spaceId: string;
  readonly tabs: readonly string[];
  readonly active: string;
  readonly browsed: BrowseState;
}

/** The panel of a Space's chat. It lasts as long as the Space is on screen. */
export function useSpacePanel(spaceId: string): SidePanel {
  const [state, setState] = useState(() => openSpace(spaceId));
  const shown = state.spaceId === spaceId ? state : openSpace(spaceId);
  if (shown !== state) setState(shown);
  const actions = useMemo(
    (): SidePanel["actions"] => ({
      select: (active) => setState((before) => ({ ...before, active })),
      close: (key) =>
        setState((before) => {
          const left = before.tabs.filter((other) => other !== key);
          const tabs = left.length > 0 ? left : [filesPaneKey];
          return { ...before, tabs, active: before.active === key ? tabs.at(-1)! : before.active };
        }),
      openFile: (key) =>
        setState((before) => ({ ...before, tabs: [...new Set([...before.tabs, key])], active: key })),
      openFolder: ({ folder, file }) =>
        setState((before) => ({
          ...before,
          tabs: [...new Set([filesPaneKey, ...before.tabs])],
          active: filesPaneKey,
          browsed: { ...before.browsed, folder, file },
        })),
      browse: (change) =>
        setState((before) => ({
          ...before,
          browsed: { ...change(before.browsed), project: before.spaceId },
        })),
      renameFiles: (rename) =>
        setState((before) => ({
          ...before,
          tabs: [...new Set(before.tabs.map(rename))],
          active: rename(before.active),
        })),
    }),
    [],
  );
  useAskedTab(spaceId, actions.openFile);
  return { ...shown, actions };
}

/** A link into a Space may name a tab, which opens once. */
function useAskedTab(spaceId: string, openFile: SidePanel["actions"]["openFile"]): void {
  const navigate = useNavigate();
  const asked = useSearch({ strict: false, select: ({ spaceTab }) => spaceTab });
  useEffect(() => {
    if (!spaceId || !asked) return;
    openFile(asked);
    void navigate({
      to: "/",
      search: (search) => ({ ...search, spaceTab: undefined }),
      replace: true,
      resetScroll: false,
    });
  }, [spaceId, asked, openFile, navigate]);
}

function openSpace(spaceId: string): SpaceTabs {
  return {
    spaceId,
    tabs: [filesPaneKey],
    active: filesPaneKey,
    browsed: { project: spaceId, view: browseViewDefaults },
  };
}
