import { useQuery } from "@tanstack/react-query";
import { useThreadQuery } from "~/pages/threads/data/session-queries.ts";
import { usePageTitle } from "~/pages/threads/tabs/page-tab.ts";
import { parseTab } from "~/pages/threads/tabs/side-panel.ts";
import { tabLabel } from "~/pages/threads/tabs/tab-keys.ts";

/** What a tab is called; the results of a task go by the task's title, and a page by its own. */
export function useTabLabel(workspaceId: string, key: string): string {
  const tab = parseTab(key);
  const task = useQuery(useThreadQuery(workspaceId, tab?.kind === "results" ? tab.taskId : ""));
  const pageTitle = usePageTitle(workspaceId, tab?.kind === "page" ? tab : undefined);
  return (tab?.kind === "results" && task.data?.title) || pageTitle || tabLabel(key);
}
