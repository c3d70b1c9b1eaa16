import { useQuery } from "@tanstack/react-query";
import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { useActiveWorkspaceId } from "~/pages/base/active-ids.ts";
import { useLeadOn } from "~/pages/base/use-lead-on.ts";
import { PanelPlace } from "~/pages/files/workbench/panel-place.tsx";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { useThreadQuery } from "~/pages/threads/data/session-queries.ts";
import { useFollowedThread } from "~/pages/threads/thread.ts";
import { useThreads } from "~/pages/threads/threads.ts";
import { ChooseOrganizationEmpty } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useNarrowLayout } from "~/pages/ui/hooks.ts";
import { Skeleton, SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { ConversationLoading } from "../chat/conversation-loading.tsx";
import { TaskBreadcrumb } from "./task-breadcrumb.tsx";
import { TaskScreen } from "./task-screen.tsx";

const route = getRouteApi("/sessions/$sessionId");

/** The page of a task. One that the main chat started itself unfolds there, unless its log is asked for. */
export function SessionRoute() {
  const { sessionId } = route.useParams();
  const workspaceId = useActiveWorkspaceId();
  return (
    <AuthGate>
      {workspaceId ? (
        <TaskPage key={sessionId} workspaceId={workspaceId} taskId={sessionId} />
      ) : (
        <ChooseOrganizationEmpty />
      )}
    </AuthGate>
  );
}

interface TaskPageProps {
  readonly workspaceId: string;
  readonly taskId: string;
}

function TaskPage({ workspaceId, taskId }: TaskPageProps) {
  const { log, approval, question } = route.useSearch();
  const { data, error, isFetching, refetch } = useQuery(useThreadQuery(workspaceId, taskId));
  const { threads } = useThreads(workspaceId);
  // A long log takes a while to come. It is on its way while the page is still being made.
  useFollowedThread(workspaceId, log ? taskId : "", false);
  // Who comes from the sidebar or the search may write at once.
  const task = data ?? threads.find(({ id }) => id === taskId);
  if (!task && error)
    return <ErrorNotice variant="page" error={error} retry={refetch} retrying={isFetching} />;
  if (!task) return <TaskPageLoading />;
  const isInChat = task.depth === 1 && !log;
  if (task.main || isInChat) {
    const search = {
      space: task.spaceId || undefined,
      approval,
      question,
      steps: isInChat ? taskId : undefined,
    };
    return <ToChat search={search} />;
  }
  return <TaskScreen workspaceId={workspaceId} task={task} />;
}

/** Leads on to the chat that the task is part of. */
function ToChat({ search }: { readonly search: Readonly<Record<string, string | undefined>> }): null {
  const navigate = useNavigate();
  useLeadOn("chat", () => void navigate({ to: "/", search, replace: true }));
  return null;
}

function TaskPageLoading() {
  const { results, expanded = false } = route.useSearch();
  const isNarrow = useNarrowLayout();
  return (
    <div className="relative flex h-full">
      <div className="work-chat flex min-w-0 flex-1 flex-col">
        <header className="flex h-(--bar-height) shrink-0 items-center gap-2 border-b border-line-subtle px-4">
          <TaskBreadcrumb />
          <Skeleton>
            <SkeletonShape className="w-40" />
          </Skeleton>
        </header>
        <div className="work-thread min-h-0 flex-1">
          <ConversationLoading />
        </div>
        <Skeleton className="work-input">
          <SkeletonShape shape="bubble" className="h-12" />
        </Skeleton>
      </div>
      {results === "open" && <PanelPlace isWide={isNarrow || expanded} />}
    </div>
  );
}
