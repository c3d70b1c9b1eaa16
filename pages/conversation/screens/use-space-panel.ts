import { useMemo, useState } from "react";
import type { BrowseState } from "~/pages/files/finder/finder-page.tsx";
import { browseViewDefaults, filesPaneKey } from "./home-search.ts";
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
          const tabs = before.tabs.filter((other) => other !== key);
          const active = before.active === key ? (tabs.at(-1) ?? filesPaneKey) : before.active;
          return { ...before, tabs, active };
        }),
      openFile: (key) =>
        setState((before) => ({ ...before, tabs: [...new Set([...before.tabs, key])], active: key })),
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
  return { ...shown, actions };
}

function openSpace(spaceId: string): SpaceTabs {
  return {
    spaceId,
    tabs: [filesPaneKey],
    active: filesPaneKey,
    browsed: { project: spaceId, view: browseViewDefaults },
  };
}
