import { parseBrowseView } from "~/pages/repositories/browse-view.ts";
import { type HomePanelSearch, pickHomeView } from "./home-search.ts";
import {
  changePanel,
  finderTab,
  findTab,
  parseTab,
  type PanelState,
  type Tab,
  tabKey,
  type TabTest,
} from "./side-panel.ts";

/** What the home's address tells of its side panel, down to what the active tab shows of a task. */
export interface PanelSearch extends HomePanelSearch, ShownSearch {
  readonly space?: string | undefined;
  /** A link into a Space may name a tab or a folder, which opens once. */
  readonly spaceTab?: string | undefined;
  readonly spaceFolder?: string | undefined;
}

interface ShownSearch {
  readonly task?: string | undefined;
  readonly output?: string | undefined;
  readonly turn?: string | undefined;
  readonly result?: string | undefined;
  readonly ui?: string | undefined;
}

/** Just what the home's address tells of the panel; nothing that isn't set. */
export function pickPanelSearch(search: PanelSearch): PanelSearch {
  const { task, output, turn, result, ui, spaceTab, spaceFolder } = search;
  const others = Object.entries({ task, output, turn, result, ui, spaceTab, spaceFolder });
  return {
    ...pickHomeView(search),
    ...Object.fromEntries(others.filter(([, value]) => value !== undefined)),
  };
}

/** Nothing of a task. Fields without a value go from the address. */
const nothingShown = {
  task: undefined,
  output: undefined,
  turn: undefined,
  result: undefined,
  ui: undefined,
} as const;

/** The main chat's panel lies in the address. Of `kept`, only what tabs show that the address can't tell counts. */
export function mainPanelOf(search: PanelSearch, kept: PanelState, isUnsaved: TabTest): PanelState {
  const tabs = (search.files ?? [])
    .flatMap((key) => findTab(kept.tabs, key) ?? parseTab(key) ?? [])
    .filter(({ kind }) => !["ideas", "scheduled", "thread"].includes(kind));
  const panel = {
    tabs,
    active: findTab(tabs, search.file ?? "") ?? tabs.at(-1),
    isOpen: search.side === "open" && tabs.length > 0,
    isWide: search.wide ?? false,
    browse: search.browse ?? {},
  };
  return withNamedTask(panel, search, isUnsaved);
}

export function mainSearchOf({ tabs, active, isOpen, isWide, browse }: PanelState): PanelSearch {
  return {
    files: tabs.length > 0 ? tabs.map(tabKey) : undefined,
    file: active && tabKey(active),
    side: isOpen ? "open" : undefined,
    wide: isWide || undefined,
    browse: parseBrowseView(browse),
    ...shownSearch(isOpen ? active : undefined),
  };
}

/** A Space's tabs last as long as its chat shows; the address tells whether there is a panel, and what it shows. */
export function spacePanelOf(search: PanelSearch, kept: PanelState, isUnsaved: TabTest): PanelState {
  const panel = {
    ...kept,
    // A panel without tabs shows the Finder, so that none opens empty.
    ...(kept.tabs.length === 0 && { tabs: [finderTab], active: finderTab }),
    isOpen: search.side === "open",
    isWide: search.wide ?? false,
  };
  return withNamedTask(panel, search, isUnsaved);
}

export function spaceSearchOf({ active, isOpen, isWide }: PanelState): PanelSearch {
  return {
    spaceTab: undefined,
    spaceFolder: undefined,
    side: isOpen ? "open" : undefined,
    wide: isWide || undefined,
    ...shownSearch(isOpen ? active : undefined),
  };
}

/** A link may name a task, or a page of it, that has no tab yet. */
function withNamedTask(panel: PanelState, search: ShownSearch, isUnsaved: TabTest): PanelState {
  const { task, ui, output, turn, result } = search;
  if (!task) return panel;
  const pick = (output ?? turn ?? result) === undefined ? {} : { pick: { output, turn, result } };
  const tab: Tab = ui
    ? { kind: "page", sessionId: task, path: ui }
    : { kind: "results", taskId: task, ...pick };
  return changePanel(panel, { type: "open", tab }, isUnsaved);
}

function shownSearch(tab: Tab | undefined): ShownSearch {
  if (tab?.kind === "results") return { ...nothingShown, task: tab.taskId, ...tab.pick };
  if (tab?.kind === "page") return { ...nothingShown, task: tab.sessionId, ui: tab.path };
  return nothingShown;
}
