import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { useCallback, useMemo } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useWorkspaceViewLinks } from "~/pages/threads/tabs/home-view.ts";
import {
  emptyPanel,
  type PanelChange,
  type PanelState,
  type Tab,
  tabKey,
} from "~/pages/threads/tabs/side-panel.ts";
import { taskPanelOf, type TaskPanelSearch, taskSearchOf } from "~/pages/threads/tabs/task-panel-search.ts";
import { type PanelKeeper, useKeptPanel } from "./kept-panel.ts";

const route = getRouteApi("/sessions/$sessionId");
const noEdits = () => false;

interface TaskPanel {
  readonly workspaceId: string;
  readonly task: Session;
  readonly hasResults: boolean;
}

/** The panel of a task's page has the task's results and its page; everything else opens elsewhere. */
export function useTaskPanel({ workspaceId, task, hasResults }: TaskPanel): PanelKeeper {
  const { id: taskId, spaceId } = task;
  const navigate = useNavigate();
  const search = route.useSearch();
  const setSearch = useCallback(
    (change: (before: TaskPanelSearch) => TaskPanelSearch, { push } = { push: false }): void => {
      void navigate({
        to: "/sessions/$sessionId",
        params: { sessionId: taskId },
        search: (before) => ({ ...before, ...change(before) }),
        replace: !push,
        resetScroll: false,
      });
    },
    [navigate, taskId],
  );
  const translation = useMemo(() => {
    const made = { taskId, hasResults };
    return {
      id: taskId,
      start: emptyPanel,
      read: (before: TaskPanelSearch, kept: PanelState) => taskPanelOf(before, kept, made),
      write: (panel: PanelState, before: TaskPanelSearch) => taskSearchOf(panel, before, made),
    };
  }, [taskId, hasResults]);
  const { panel, change: changeHere } = useKeptPanel({ search, setSearch }, translation, noEdits);
  const { view } = useWorkspaceViewLinks(workspaceId);
  const change = useCallback(
    (...changes: readonly PanelChange[]): void => {
      const away = changes.find((one) => one.type === "open" && leadsAway(one.tab, taskId));
      if (away?.type !== "open") {
        changeHere(...changes);
        return;
      }
      const { tab, browse } = away;
      if (tab.kind === "results") {
        void navigate({
          to: "/sessions/$sessionId",
          params: { sessionId: tab.taskId },
          search: { results: "open", ...tab.pick, log: true },
        });
      } else if (!spaceId) void navigate({ to: "/", search: view(tabKey(tab), browse) });
      else {
        const asked = browse ? { spaceFolder: browse.folder } : { spaceTab: tabKey(tab) };
        void navigate({ to: "/", search: { ...view(), space: spaceId, ...asked } });
      }
    },
    [changeHere, taskId, spaceId, navigate, view],
  );
  return useMemo(() => ({ panel, change }), [panel, change]);
}

/** Beside a task's log, there is room for what it made and for its pages. */
function leadsAway(tab: Tab, taskId: string): boolean {
  return tab.kind === "results" ? tab.taskId !== taskId : tab.kind !== "page";
}
