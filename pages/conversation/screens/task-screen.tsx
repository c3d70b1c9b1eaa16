import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { useCallback, useMemo, useRef, useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AgentPagePanelContext } from "../live/tabs/panel-context.ts";
import type { OpenResult } from "~/pages/agent-work/outcomes/output-kinds.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { useNarrowLayout } from "~/pages/ui/hooks.ts";
import { indexOfShownResult, resultSearchParams } from "~/pages/viewers/results/result-search.ts";
import { isFinal, orderTaskResults, type TaskResult } from "~/pages/viewers/results/task-results.ts";
import { useTaskItems } from "~/pages/viewers/results/use-task-results.ts";
import { AttachmentsProvider } from "../composer/attachments-provider.tsx";
import { usePersonalRepository } from "../live/data/personal-repository.ts";
import { RepositoryScope } from "../live/data/repository-scope.tsx";
import { useSpaces } from "../live/data/spaces.ts";
import { ChatHeader } from "../thread/chat-header.tsx";
import { type ConnectionStatus, ThreadView } from "../thread/thread-view.tsx";
import { ConnectionStatusText } from "./connection-status-text.tsx";
import { withFileTab } from "../live/tabs/home-panel-changes.ts";
import { parsePageTabKey, resultsTabKey } from "../live/tabs/home-search.ts";
import { useShowingChat } from "./showing-chat.ts";
import { TaskBreadcrumb } from "./task-breadcrumb.tsx";
import { TaskPanel } from "./task-panel.tsx";
import { openTaskTabs, useChangeTaskSearch } from "./task-search.ts";
import { useAgentPageTab } from "./use-agent-page-tab.tsx";
import { useCallCards } from "./use-call-cards.tsx";

const route = getRouteApi("/sessions/$sessionId");

interface TaskScreenProps {
  readonly workspaceId: string;
  readonly task: Session;
}

/** A task's whole log, with what it made beside it. */
export function TaskScreen({ workspaceId, task }: TaskScreenProps) {
  const { name } = useBotIdentity();
  const search = route.useSearch();
  const { list } = useSpaces(task.spaceId ? workspaceId : "");
  const space = list.find(({ id }) => id === task.spaceId);
  const personal = usePersonalRepository(task.spaceId ? "" : workspaceId);
  const place = {
    workspaceId,
    repositoryId: (task.spaceId ? space?.repositoryId : personal.id) ?? "",
    sessionId: task.id,
  };
  const [status, setStatus] = useState<ConnectionStatus>("connecting");
  const title = task.title || "Task";
  const draftKey = `${workspaceId}.${task.id}`;

  const { items } = useTaskItems(workspaceId, task.id);
  const results = useMemo(() => orderTaskResults(items, () => true), [items]);
  const open = useMemo(
    () => openTaskTabs(search, task.id, results.length > 0),
    [search, task.id, results.length],
  );
  const links = useTaskLinks(task.id, results);
  const pages = useAgentPageTab({
    workspaceId,
    chatId: task.id,
    active: open?.active ?? "",
    repositoryId: place.repositoryId,
    openTab: links.openPage,
    openFile: links.openFile,
  });
  const isShown = open?.active === resultsTabKey(task.id);
  const shown = isShown ? results[indexOfShownResult(results, search)]?.key : undefined;
  const renderCall = useCallCards({ place, results, shown, onOpen: links.openCard });
  const isNarrow = useNarrowLayout();
  const isCovered = open !== undefined && (isNarrow || search.expanded === true);
  useShowingChat(isCovered ? "" : task.id);
  return (
    <AgentPagePanelContext value={pages.panel}>
      <div className="relative flex h-full overflow-hidden">
        <section aria-label={title} inert={isCovered} className="flex min-w-0 flex-1 flex-col">
          <ChatHeader
            path={<TaskBreadcrumb space={space} />}
            title={title}
            status={<ConnectionStatusText status={status} />}
          />
          <div className="min-h-0 flex-1">
            <RepositoryScope repositoryId={space?.repositoryId ?? ""}>
              <AttachmentsProvider workspaceId={workspaceId} draftKey={draftKey}>
                <ThreadView
                  workspaceId={workspaceId}
                  session={task}
                  draftKey={draftKey}
                  name={name}
                  onStatus={setStatus}
                  onOpen={links.openNamed}
                  onOpenResult={links.openResult}
                  renderCall={renderCall}
                  taskLog
                />
              </AttachmentsProvider>
            </RepositoryScope>
          </div>
        </section>
        <TaskPanel
          place={place}
          search={search}
          open={open}
          page={pages.pane}
          onOpenFile={links.openFile}
          opener={links.opener}
        />
      </div>
    </AgentPagePanelContext>
  );
}

/** The ways from a task's log to what shows beside it, and to other screens. */
function useTaskLinks(taskId: string, results: readonly TaskResult[]) {
  const navigate = useNavigate();
  const change = useChangeTaskSearch(taskId);
  const opener = useRef<HTMLElement>(undefined);
  const openCard = useCallback(
    (result: TaskResult, element: HTMLElement) => {
      opener.current = element;
      change({ results: "open", show: "results", ...resultSearchParams(result) });
    },
    [change],
  );
  const openResult = useCallback<OpenResult>(
    (ofTask, output, element, turn) => {
      const named = { results: "open", output, turn } as const;
      if (ofTask === taskId) {
        opener.current = element;
        change({ ...named, result: undefined, show: "results" });
      } else {
        const search = { ...named, log: true };
        void navigate({ to: "/sessions/$sessionId", params: { sessionId: ofTask }, search });
      }
    },
    [change, navigate, taskId],
  );
  const openPage = useCallback(
    (key: string) => change({ ui: parsePageTabKey(key)?.path, show: undefined }),
    [change],
  );
  const openFile = useCallback(
    (path: string) => void navigate({ to: "/", search: withFileTab({}, normalizeWorkspacePath(path)) }),
    [navigate],
  );
  const openNamed = useCallback(
    (path: string) => {
      const made = results.findLast((one) => isFinal(one) && one.path === normalizeWorkspacePath(path));
      if (made) change({ results: "open", show: "results", ...resultSearchParams(made) });
      else openFile(path);
    },
    [results, change, openFile],
  );
  return { opener, openCard, openResult, openPage, openFile, openNamed };
}
