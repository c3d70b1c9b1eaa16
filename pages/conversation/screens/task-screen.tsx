import { useQueryClient } from "@tanstack/react-query";
import { getRouteApi } from "@tanstack/react-router";
import { use, useCallback, useMemo, useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { mineId } from "~/pages/repositories/places.ts";
import { indexOfShownResult, matchesShownResult, resultSearchParams } from "~/pages/results/result-search.ts";
import { isFinal, orderTaskResults } from "~/pages/results/task-results.ts";
import { useTaskItems } from "~/pages/results/use-task-results.ts";
import { taskDraftKey, useMovedDraft } from "~/pages/threads/data/drafts.ts";
import {
  repositoryOfSpace,
  RepositoryScope,
  type ScopedRepository,
  useRepositoryId,
} from "~/pages/threads/data/repository-scope.tsx";
import { useSpaces } from "~/pages/threads/data/spaces.ts";
import { SidePanelContext } from "~/pages/threads/tabs/side-panel-context.ts";
import type { ChatFiles, Tab } from "~/pages/threads/tabs/side-panel.ts";
import { readThread } from "~/pages/threads/thread.ts";
import type { WorkItem } from "~/pages/threads/work/work-items.ts";
import { ChatHeader } from "../chat/chat-header.tsx";
import { ThreadTaskLog } from "../chat/thread-task-log.tsx";
import { type ConnectionStatus, ThreadView } from "../chat/thread-view.tsx";
import { ConnectionStatusText } from "./connection-status-text.tsx";
import { SidePanel } from "./side-panel.tsx";
import { TaskBreadcrumb } from "./task-breadcrumb.tsx";
import { useCallCards } from "./use-call-cards.tsx";
import { useTaskPanel } from "./use-task-panel.ts";

const route = getRouteApi("/sessions/$sessionId");

interface TaskScreenProps {
  readonly workspaceId: string;
  readonly task: Session;
}

/** A task's whole log, with what it made beside it. */
export function TaskScreen({ workspaceId, task }: TaskScreenProps) {
  const { spaceId } = task;
  const { list, pending, failed } = useSpaces(spaceId ? workspaceId : "");
  const space = list.find(({ id }) => id === spaceId);
  const repository = useMemo(
    () => (spaceId ? repositoryOf(space, pending, failed) : undefined),
    [spaceId, space, pending, failed],
  );
  return (
    <RepositoryScope repository={repository}>
      <TaskWithPanel workspaceId={workspaceId} task={task} space={space} />
    </RepositoryScope>
  );
}

/** A Space's task works in the files of that Space, or in none. */
function repositoryOf(space: Space | undefined, pending: boolean, failed: boolean): ScopedRepository {
  if (space) return repositoryOfSpace(space);
  if (pending) return { state: "loading" };
  const why = failed
    ? "Your Spaces couldn’t be loaded."
    : "This Space isn’t available, so nothing can be attached.";
  return { state: "none", why };
}

interface TaskWithPanelProps extends TaskScreenProps {
  readonly space: Space | undefined;
}

function TaskWithPanel({ workspaceId, task, space }: TaskWithPanelProps) {
  const { items, loaded, error } = useTaskItems(workspaceId, task.id);
  const { results: asked } = route.useSearch();
  const results = useMemo(() => orderTaskResults(items, () => false), [items]);
  const keeper = useTaskPanel({ workspaceId, task, hasResults: results.length > 0 });
  const repositoryId = useRepositoryId(workspaceId);
  const cache = useQueryClient();
  const findFiles = (): ChatFiles => ({
    place: task.spaceId || mineId,
    repositoryId: space?.repositoryId,
    pages: readThread(cache, workspaceId, task.id).view?.presentedUis ?? [],
    made: results
      .filter(isFinal)
      .map(({ path, turnId, place: [seq] }) => ({ path, taskId: task.id, turnId, seq })),
  });
  return (
    <SidePanel
      workspaceId={workspaceId}
      chatId={task.id}
      repositoryId={repositoryId}
      ownRepositoryId={repositoryId}
      keeper={keeper}
      isComing={asked === "open" && !loaded && !error}
      findFiles={findFiles}
    >
      <TaskChat
        workspaceId={workspaceId}
        task={task}
        space={space}
        items={items}
        shown={keeper.panel.active}
      />
    </SidePanel>
  );
}

interface TaskChatProps extends TaskWithPanelProps {
  readonly items: readonly WorkItem[];
  /** The tab beside the log. */
  readonly shown: Tab | undefined;
}

function TaskChat({ workspaceId, task, space, items, shown }: TaskChatProps) {
  const { name } = useBotIdentity();
  const [status, setStatus] = useState<ConnectionStatus>("connecting");
  const title = task.title || "Task";
  const draftKey = taskDraftKey(workspaceId, task.id, task.spaceId);
  // A reply that comes back from a notification doesn't know the Space.
  useMovedDraft(draftKey, taskDraftKey(workspaceId, task.id));
  const pick = shown?.kind === "results" ? (shown.pick ?? {}) : undefined;
  const { output, result: picked } = pick ?? {};
  // A picture that was only checked has a card while it is the one that shows.
  const results = useMemo(
    () => orderTaskResults(items, matchesShownResult({ output, result: picked })),
    [items, output, picked],
  );
  const { open, uncover } = use(SidePanelContext);
  const renderCall = useCallCards({
    place: { workspaceId, repositoryId: useRepositoryId(workspaceId), sessionId: task.id },
    results,
    shown: pick && results[indexOfShownResult(results, pick)]?.key,
    onOpen: useCallback(
      (result, element) => {
        const tab = { kind: "results", taskId: task.id, pick: resultSearchParams(result) } as const;
        open({ type: "open", tab }, element);
      },
      [open, task.id],
    ),
  });
  return (
    <section aria-label={title} className="flex h-full flex-col">
      <ChatHeader
        path={<TaskBreadcrumb space={space} />}
        title={title}
        status={<ConnectionStatusText status={status} />}
      />
      <div className="min-h-0 flex-1">
        <ThreadView
          workspaceId={workspaceId}
          session={task}
          draftKey={draftKey}
          name={name}
          onStatus={setStatus}
          onAsk={uncover}
          renderCall={renderCall}
          taskLog={ThreadTaskLog}
        />
      </div>
    </section>
  );
}
