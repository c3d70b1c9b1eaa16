import { agentPageTitle } from "./page-title.ts";
import {
  filesPaneKey,
  ideasTabKey,
  parsePageTabKey,
  parseRepoPathKey,
  parseResultsTabKey,
  parseThreadTabKey,
  scheduledTabKey,
} from "./home-search.ts";
import type { Move } from "~/pages/files/client/moves.ts";
import { baseName } from "~/pages/files/client/path-names.ts";
import { kitDisplayName } from "~/pages/files/client/kinds/kit-paths.ts";

const paneLabels = new Map([
  [filesPaneKey, "Finder"],
  [ideasTabKey, "Ideas"],
  [scheduledTabKey, "Scheduled"],
]);

export function isFileTab(key: string): boolean {
  return parseRepoPathKey(key).path.startsWith("/");
}

/** A page of the agent's goes by its name, or by its folder's where every page has the same. */
export function tabLabel(key: string): string {
  const page = parsePageTabKey(key);
  if (page) return agentPageTitle(page.path.replace(/\/index\.html$/i, ".html"));
  if (parseResultsTabKey(key)) return "Results";
  return (
    paneLabels.get(key) ?? parseThreadTabKey(key) ?? kitDisplayName(baseName(parseRepoPathKey(key).path))
  );
}

/** Where the tabs of moved files, and of those in moved folders, lead now. */
export function movedKeys(moves: readonly Move[], keyOf: (path: string) => string): (key: string) => string {
  const keys = moves.map(({ from, to }) => [keyOf(from), keyOf(to)] as const);
  return (key) => {
    const moved = keys.find(([from]) => key === from || key.startsWith(`${from}/`));
    return moved ? moved[1] + key.slice(moved[0].length) : key;
  };
}

/** A key may hold spaces, an id may not. */
export function tabElementId(key: string): string {
  return `tab-${encodeURIComponent(key)}`;
}
