import { searchValidators as is, type SearchOf } from "~/pages/base/search-validators.ts";
import { parseBrowseView } from "~/pages/repositories/browse-view.ts";

export const filesPaneKey = "files:";
export const ideasTabKey = "ideas:";
export const scheduledTabKey = "scheduled:";

/** As many tabs as the panel keeps, besides the Finder's. */
export const mostTabs = 12;

/** The last of them, and the Finder wherever it stands. */
function recentTabs(value: unknown): readonly string[] | undefined {
  const all = is.recent(Infinity)(value) ?? [];
  const recent = new Set([filesPaneKey, ...all.filter((key) => key !== filesPaneKey).slice(-mostTabs)]);
  const kept = all.filter((key) => recent.has(key));
  return kept.length > 0 ? kept : undefined;
}

/** The part of the home's search that describes its side panel. */
export const homeSearchSchema = {
  files: recentTabs,
  file: is.string,
  wide: is.boolean,
  side: is.oneOf("open"),
  browse: parseBrowseView,
};

export type HomePanelSearch = SearchOf<typeof homeSearchSchema>;

/** Just the panel's part of a search; nothing that isn't set. */
export function pickHomeView({ files, file, wide, side, browse }: HomePanelSearch): HomePanelSearch {
  return {
    ...(files && { files }),
    ...(file !== undefined && { file }),
    ...(wide !== undefined && { wide }),
    ...(side && { side }),
    ...(browse && { browse }),
  };
}

/** The key of a file's tab: its path, led by its repository when it is not the workspace's own. */
export function repoPathKey(path: string, repositoryId?: string): string {
  return repositoryId ? `repo:${repositoryId}:${path}` : path;
}

/** The key of the tab that shows what a task made. */
export function resultsTabKey(taskId: string): string {
  return `task:${taskId}`;
}

export function parseResultsTabKey(key: string): string | undefined {
  return /^task:(.+)$/.exec(key)?.[1];
}

/** The key of the tab of another conversation of a Space. */
export function threadTabKey(name: string): string {
  return `thread:${name}`;
}

export function parseThreadTabKey(key: string): string | undefined {
  return /^thread:(.+)$/s.exec(key)?.[1];
}

/** The key of the tab that shows a page of a chat or a task. */
export function pageTabKey(sessionId: string, path: string): string {
  return `ui:${sessionId}:${path}`;
}

export function parsePageTabKey(
  key: string,
): { readonly sessionId: string; readonly path: string } | undefined {
  const [, sessionId, path] = /^ui:([^:]+):(.+)$/s.exec(key) ?? [];
  return sessionId && path ? { sessionId, path } : undefined;
}

export function parseRepoPathKey(key: string): { readonly space?: string; readonly path: string } {
  const found = /^repo:([^:]+):(\/.*)$/s.exec(key);
  return found ? { space: found[1]!, path: found[2]! } : { path: key };
}
