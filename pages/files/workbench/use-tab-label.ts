import { useQuery } from "@tanstack/react-query";
import { usePageTitle } from "~/pages/conversation/live/tabs/page-tab.ts";
import { useThreadQuery } from "~/pages/conversation/live/data/session-queries.ts";
import { parsePageTabKey, parseResultsTabKey } from "~/pages/conversation/live/tabs/home-search.ts";
import { tabLabel } from "~/pages/conversation/live/tabs/tab-keys.ts";

/** What a tab is called; the results of a task go by the task's title, and a page by its own. */
export function useTabLabel(workspaceId: string, key: string): string {
  const taskId = parseResultsTabKey(key) ?? "";
  const task = useQuery(useThreadQuery(workspaceId, taskId));
  const pageTitle = usePageTitle(workspaceId, parsePageTabKey(key));
  return (taskId && task.data?.title) || pageTitle || tabLabel(key);
}
