import type { ReactNode, RefObject } from "react";
import { FileTabsPanel } from "~/pages/files/workbench/file-tabs-panel.tsx";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { useNarrowLayout } from "~/pages/ui/hooks.ts";
import type { ResultPlace } from "~/pages/viewers/results/result-place.ts";
import { TaskResultsPanel } from "~/pages/viewers/results/task-results-panel.tsx";
import { resultsTabKey } from "../live/tabs/home-search.ts";
import { type openTaskTabs, type TaskSearch, useChangeTaskSearch } from "./task-search.ts";

interface TaskPanelProps {
  readonly place: ResultPlace;
  readonly search: TaskSearch;
  readonly open: ReturnType<typeof openTaskTabs>;
  /** What the active tab shows when that is a page of the agent's. */
  readonly page: ReactNode;
  readonly onOpenFile: (path: string) => void;
  /** What was pressed to open the panel, and gets the focus back. */
  readonly opener: RefObject<HTMLElement | undefined>;
}

/** Beside a task's log: what it made, and the page that it asks in. */
export function TaskPanel({ place, search, open, page, onOpenFile, opener }: TaskPanelProps) {
  const { workspaceId, repositoryId, sessionId: taskId } = place;
  const isNarrow = useNarrowLayout();
  const change = useChangeTaskSearch(taskId);
  // While the panel slides out, it keeps what it showed.
  const shown = useClosingValue(open);
  if (!shown) return null;
  const setWide = (isWide: boolean): void => change({ expanded: isWide || undefined });
  const isResults = (key: string): boolean => key === resultsTabKey(taskId);
  const close = (fields: TaskSearch): void => {
    change({ ...fields, show: undefined, expanded: undefined });
    opener.current?.focus({ preventScroll: true });
  };
  const collapse = (): void => close({ results: "closed", ui: undefined });
  return (
    <FileTabsPanel
      workspaceId={workspaceId}
      repositoryId={repositoryId}
      tabs={shown.tabs}
      active={shown.active}
      onSelect={(key) => change(isResults(key) ? { results: "open", show: "results" } : { show: undefined })}
      onClose={(key) => close(isResults(key) ? { results: "closed" } : { ui: undefined })}
      onReorder={undefined}
      wide={isNarrow || search.expanded === true}
      onWide={isNarrow ? undefined : setWide}
      onCollapse={collapse}
      leaving={!open}
      onLeft={() => undefined}
      pane={
        page ?? (
          <TaskResultsPanel
            workspaceId={workspaceId}
            repositoryId={repositoryId}
            taskId={taskId}
            search={search}
            onSearch={(fields) => change(fields, !search.expanded)}
            onMissing={onOpenFile}
            opener={opener}
            onExpand={isNarrow ? undefined : () => setWide(!search.expanded)}
            onBack={isNarrow ? collapse : search.expanded ? () => setWide(false) : undefined}
          />
        )
      }
    />
  );
}
