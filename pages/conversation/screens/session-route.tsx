import { useQuery } from "@tanstack/react-query";
import { getRouteApi, Link, Navigate } from "@tanstack/react-router";
import { useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { ChooseOrganizationEmpty } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Skeleton, SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { useActiveWorkspaceId } from "../data/active-workspace.ts";
import { RepositoryScope } from "../data/repository-scope.tsx";
import { threadQuery } from "../data/session-queries.ts";
import { useSpaces } from "../data/spaces.ts";
import { AttachmentsProvider } from "../composer/attachments-provider.tsx";
import { ChatHeader } from "../thread/chat-header.tsx";
import { ConversationLoading } from "../thread/conversation-loading.tsx";
import { type ConnectionStatus, ThreadView } from "../thread/thread-view.tsx";
import { ConnectionStatusText } from "./connection-status-text.tsx";
import { useShowingChat } from "./showing-chat.ts";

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
  const { data: task, error, isFetching, refetch } = useQuery(threadQuery(workspaceId, taskId));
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
    return <Navigate to="/" search={search} replace />;
  }
  return <TaskThread workspaceId={workspaceId} task={task} />;
}

function TaskThread({ workspaceId, task }: { readonly workspaceId: string; readonly task: Session }) {
  const { name } = useBotIdentity();
  const { list } = useSpaces(task.spaceId ? workspaceId : "");
  const space = list.find(({ id }) => id === task.spaceId);
  const [status, setStatus] = useState<ConnectionStatus>("connecting");
  const title = task.title || "Task";
  const draftKey = `${workspaceId}.${task.id}`;
  useShowingChat(task.id);
  return (
    <section aria-label={title} className="flex h-full flex-col">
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
              taskLog
            />
          </AttachmentsProvider>
        </RepositoryScope>
      </div>
    </section>
  );
}

interface TaskBreadcrumbProps {
  readonly space?: { readonly id: string; readonly name: string } | undefined;
}

/** Leads back to the chat that a task belongs to. */
function TaskBreadcrumb({ space }: TaskBreadcrumbProps) {
  const { name } = useBotIdentity();
  return (
    <Link
      to="/"
      search={{ space: space?.id }}
      className="truncate text-sm text-fg-secondary transition-colors over:text-fg"
    >
      {space?.name ?? name}
    </Link>
  );
}

function TaskPageLoading() {
  return (
    <div className="work-chat flex h-full flex-col">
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
  );
}
