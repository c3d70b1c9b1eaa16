import { useQuery } from "@tanstack/react-query";
import { threadQuery } from "~/pages/conversation/data/session-queries.ts";
import { parseResultsTabKey } from "~/pages/conversation/screens/home-search.ts";
import { tabLabel } from "./tab-keys.ts";

/** What a tab is called; the results of a task go by the task's title. */
export function useTabLabel(workspaceId: string, key: string): string {
  const taskId = parseResultsTabKey(key) ?? "";
  const task = useQuery(threadQuery(workspaceId, taskId));
  return (taskId && task.data?.title) || tabLabel(key);
}
