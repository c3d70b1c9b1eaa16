import { kitDisplayName } from "~/pages/repositories/kinds/kit-paths.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { agentPageTitle } from "./page-title.ts";
import { parseTab } from "./side-panel.ts";

export function isFileTab(key: string): boolean {
  return parseTab(key)?.kind === "file";
}

/** A page of the agent's goes by its name, or by its folder's where every page has the same. */
export function tabLabel(key: string): string {
  const tab = parseTab(key);
  if (!tab) return key;
  switch (tab.kind) {
    case "finder":
      return "Finder";
    case "ideas":
      return "Ideas";
    case "scheduled":
      return "Scheduled";
    case "results":
      return "Results";
    case "thread":
      return tab.name;
    case "page":
      return agentPageTitle(tab.path.replace(/\/index\.html$/i, ".html"));
    case "file":
      return kitDisplayName(shownNameOf(tab.path));
    default:
      return tab satisfies never;
  }
}

/** A key may hold spaces, an id may not. */
export function tabElementId(key: string): string {
  return `tab-${encodeURIComponent(key)}`;
}
