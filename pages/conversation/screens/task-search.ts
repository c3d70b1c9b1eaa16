import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { useCallback } from "react";
import { pageTabKey, resultsTabKey } from "../live/tabs/home-search.ts";

const route = getRouteApi("/sessions/$sessionId");

/** What the address of a task's page tells of the panel beside its log. */
export type TaskSearch = ReturnType<typeof route.useSearch>;

interface OpenTabs {
  readonly tabs: readonly string[];
  readonly active: string;
}

/** The tabs beside a task's log; nothing while there is no panel. */
export function openTaskTabs(search: TaskSearch, taskId: string, hasResults: boolean): OpenTabs | undefined {
  const { results, ui, show } = search;
  const resultsKey = resultsTabKey(taskId);
  const isOpen = hasResults && results === "open";
  if (!ui) return isOpen ? { tabs: [resultsKey], active: resultsKey } : undefined;
  const pageKey = pageTabKey(taskId, ui);
  const tabs = hasResults && results !== "closed" ? [resultsKey, pageKey] : [pageKey];
  return { tabs, active: isOpen && show === "results" ? resultsKey : pageKey };
}

/** Changes the address of a task's page. Fields without a value go. */
export function useChangeTaskSearch(taskId: string) {
  const navigate = useNavigate();
  return useCallback(
    (fields: TaskSearch, push = false): void => {
      void navigate({
        to: "/sessions/$sessionId",
        params: { sessionId: taskId },
        search: (before) => ({ ...before, ...fields }),
        replace: !push,
        resetScroll: false,
      });
    },
    [navigate, taskId],
  );
}
