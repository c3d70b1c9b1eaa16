import { isSameTab, type PanelState, type Tab } from "./side-panel.ts";

/** What the address of a task's page tells of the panel beside its log. */
export interface TaskPanelSearch {
  /** "closed" once the person has put them away. */
  readonly results?: "open" | "closed" | undefined;
  readonly output?: string | undefined;
  readonly turn?: string | undefined;
  readonly result?: string | undefined;
  /** The page that shows, unless `show` says otherwise. */
  readonly ui?: string | undefined;
  readonly show?: "results" | undefined;
  readonly expanded?: boolean | undefined;
}

interface TaskMade {
  readonly taskId: string;
  readonly hasResults: boolean;
}

/** They have a tab while they are open, and beside a page unless they were put away. */
function showsResultsTab({ results, ui }: TaskPanelSearch): boolean {
  return results === "open" || (!!ui && results !== "closed");
}

export function taskPanelOf(
  search: TaskPanelSearch,
  kept: PanelState,
  { taskId, hasResults }: TaskMade,
): PanelState {
  const { results, ui, show, output, turn, result, expanded } = search;
  const page: Tab | undefined = ui ? { kind: "page", sessionId: taskId, path: ui } : undefined;
  const hasTab = hasResults && showsResultsTab(search);
  const made: Tab = { kind: "results", taskId, pick: { output, turn, result } };
  // The address doesn't say which version of the page shows, nor who made it. The tab that was kept knows.
  const shownPage = page && (kept.tabs.find((tab) => isSameTab(tab, page)) ?? page);
  const tabs = [hasTab ? made : [], shownPage ?? []].flat();
  const showsResults = hasTab && (!page || (results === "open" && show === "results"));
  return {
    tabs,
    active: showsResults ? made : shownPage,
    isOpen: tabs.length > 0,
    isWide: expanded ?? false,
    browse: {},
  };
}

export function taskSearchOf(
  panel: PanelState,
  before: TaskPanelSearch,
  { hasResults }: TaskMade,
): TaskPanelSearch {
  const { tabs, active, isOpen, isWide } = panel;
  if (!isOpen) return { ...nothingShown, results: "closed" };
  const made = tabs.find((tab) => tab.kind === "results");
  // The address has room for one page.
  const page = active?.kind === "page" ? active : tabs.find((tab) => tab.kind === "page");
  const wasClosed = !made && hasResults && showsResultsTab(before);
  return {
    ...nothingShown,
    results: made ? "open" : wasClosed ? "closed" : before.results,
    ...made?.pick,
    ui: page?.path,
    show: page && active?.kind === "results" ? "results" : undefined,
    expanded: isWide || undefined,
  };
}

const nothingShown = {
  output: undefined,
  turn: undefined,
  result: undefined,
  ui: undefined,
  show: undefined,
  expanded: undefined,
} as const;
