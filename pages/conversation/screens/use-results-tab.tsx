import { useNavigate, useSearch } from "@tanstack/react-router";
import { type ReactNode, useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import type { OpenResult } from "~/pages/agent-work/outcomes/output-kinds.ts";
import type { ResultSearch } from "~/pages/viewers/results/result-search.ts";
import { TaskResultsPanel } from "~/pages/viewers/results/task-results-panel.tsx";
import { pageTabKey, parseResultsTabKey, type ResultsPick, resultsTabKey } from "../live/tabs/home-search.ts";

interface ResultsTab {
  readonly workspaceId: string;
  /** The key of the tab on screen; empty while the panel is closed. */
  readonly active: string;
  readonly repositoryId: string;
  readonly openTab: (key: string, pick?: ResultsPick) => void;
  readonly closeTab: (key: string) => void;
  readonly openFile: (path: string) => void;
  readonly isWide: boolean;
  readonly onExpand: (() => void) | undefined;
  readonly onBack: (() => void) | undefined;
}

/** What a task made, in the active tab, and the way to open it from the chat. */
export function useResultsTab(tab: ResultsTab): {
  readonly pane: ReactNode;
  readonly openResult: OpenResult;
} {
  const { workspaceId, active, openTab, closeTab } = tab;
  const navigate = useNavigate();
  const named = useSearch({ strict: false, select: pickOf, structuralSharing: true });
  useNamedTask(named, openTab);
  // A tab that is shown again still has what was picked in it.
  const [picks, setPicks] = useState<Readonly<Record<string, ResultSearch>>>({});
  const keep = useCallback((taskId: string, pick: ResultSearch) => {
    setPicks((before) => ({ ...before, [taskId]: pick }));
  }, []);
  const opener = useRef<HTMLElement>(undefined);
  const openResult = useCallback<OpenResult>(
    (taskId, output, element, turn) => {
      opener.current = element;
      keep(taskId, { output, turn });
      openTab(resultsTabKey(taskId), { task: taskId, output, turn });
    },
    [keep, openTab],
  );

  const taskId = parseResultsTabKey(active);
  useReturnToOpener(taskId, opener);
  const onSearch = (pick: ResultSearch): void => {
    keep(taskId!, pick);
    void navigate({
      to: "/",
      search: (before) => ({ ...before, task: taskId, ...pick }),
      // While they cover the chat, the way back leads out of them at once.
      replace: tab.isWide,
      resetScroll: false,
    });
  };
  const pane = taskId && (
    <TaskResultsPanel
      key={taskId}
      workspaceId={workspaceId}
      repositoryId={tab.repositoryId}
      taskId={taskId}
      search={named.task === taskId ? named : (picks[taskId] ?? {})}
      onSearch={onSearch}
      onMissing={(path) => {
        closeTab(active);
        tab.openFile(path);
      }}
      opener={opener}
      onExpand={tab.onExpand}
      onBack={tab.onBack}
    />
  );
  return { pane, openResult };
}

interface NamedPick extends ResultsPick {
  readonly ui: string | undefined;
}

function pickOf({ task, ui, output, turn, result }: Partial<NamedPick>): NamedPick {
  return { task, ui, output, turn, result };
}

/** A link may name a task, or a page of it, that has no tab yet. */
function useNamedTask({ task, ui, ...pick }: NamedPick, openTab: ResultsTab["openTab"]): void {
  const open = useEffectEvent((taskId: string, page: string | undefined) => {
    if (page) openTab(pageTabKey(taskId, page));
    else openTab(resultsTabKey(taskId), { task: taskId, ...pick });
  });
  useEffect(() => {
    if (task) open(task, ui);
  }, [task, ui]);
}

/** Whoever closes the results goes on in the chat, where they were opened. */
function useReturnToOpener(taskId: string | undefined, opener: { current: HTMLElement | undefined }): void {
  useEffect(() => {
    if (!taskId) return undefined;
    return () => {
      const element = opener.current;
      opener.current = undefined;
      requestAnimationFrame(() => {
        if (element?.isConnected && document.activeElement === document.body)
          element.focus({ preventScroll: true });
      });
    };
  }, [taskId, opener]);
}
