import { isRecord } from "~/pages/base/records.ts";
import { searchValidators as is, type SearchOf } from "~/pages/base/search-validators.ts";

export const filesPaneKey = "files:";
export const ideasTabKey = "ideas:";
export const scheduledTabKey = "scheduled:";

/** How the file browser shows a folder. */
export type BrowseView = {
  readonly layout: "grid" | "list";
  readonly sort: "name" | "modified" | "kind" | "size";
  readonly reverse: boolean;
  readonly hidden: boolean;
  readonly kind: "all" | "folders" | "images" | "video" | "documents";
};

/** Where the file browser is, and how it shows that place. */
export type Browse = {
  readonly project?: string;
  readonly folder?: string;
  readonly file?: string;
  readonly view?: Partial<BrowseView>;
};

export const browseViewDefaults: BrowseView = {
  layout: "grid",
  sort: "name",
  reverse: false,
  hidden: false,
  kind: "all",
};

const viewFields = {
  layout: is.oneOf("grid", "list"),
  sort: is.oneOf("name", "modified", "kind", "size"),
  reverse: is.boolean,
  hidden: is.boolean,
  kind: is.oneOf("all", "folders", "images", "video", "documents"),
};

/** Keeps only what differs from the defaults, so that addresses stay short. */
export function parseBrowseView(value: unknown): Browse | undefined {
  if (!isRecord(value)) return undefined;
  const given = is.object(viewFields)(value["view"]);
  const view = Object.fromEntries(
    Object.entries(given).filter(
      ([key, chosen]) => chosen !== undefined && chosen !== browseViewDefaults[key as keyof BrowseView],
    ),
  );
  const browse = Object.entries({
    project: is.string(value["project"]),
    folder: is.string(value["folder"]),
    file: is.string(value["file"]),
    view: Object.keys(view).length ? view : undefined,
  }).filter(([, part]) => part !== undefined);
  return browse.length ? Object.fromEntries(browse) : undefined;
}

export function withBrowseDefaults(browse: Browse | undefined): Browse & { readonly view: BrowseView } {
  return { ...browse, view: { ...browseViewDefaults, ...browse?.view } };
}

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
