import { Link } from "@tanstack/react-router";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { backgroundTasks, sessionTimeSeconds } from "~/pages/threads/background-tasks.ts";
import { formatMonthDay } from "~/pages/threads/data/month-day.ts";
import { OlderSessionsButton } from "~/pages/threads/older-sessions-button.tsx";
import { useThreads } from "~/pages/threads/threads.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { ChatIcon, iconSize, NextIcon } from "~/pages/ui/icons.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { StatusText } from "../rows/status-text.tsx";

/** What the agent works on in the background, and what it worked on before. */
export function SessionList({ workspaceId }: { readonly workspaceId: string }) {
  const { threads, loaded, error } = useThreads(workspaceId);
  // A list that was there stays while the connection is lost.
  if (error && !loaded) return <ErrorNotice variant="page">{error}</ErrorNotice>;
  if (!loaded)
    return (
      <Skeleton label="Loading chats">
        <SkeletonRows count={4} />
      </Skeleton>
    );
  const tasks = backgroundTasks(threads);
  return (
    <>
      {error && (
        // In the room above the list, which doesn't move for it.
        <div className="relative">
          <ErrorNotice className="absolute inset-x-0 -top-6">{error}</ErrorNotice>
        </div>
      )}
      {tasks.length === 0 ? (
        <EmptyState
          icon={ChatIcon}
          title="A little room for your next idea."
          description="Ask in Chat and the work the bot starts shows up here."
          action={{ label: "Ask in Chat →", render: <Link to="/" search={{}} /> }}
        />
      ) : (
        <ul className="-mx-3 flex flex-col gap-px">
          {tasks.map((task) => (
            <li key={task.id}>
              <SessionRow session={task} />
            </li>
          ))}
        </ul>
      )}
      <OlderSessionsButton workspaceId={workspaceId} />
    </>
  );
}

function SessionRow({ session }: { readonly session: Session }) {
  const { id, title, needsAttention } = session;
  return (
    <Link
      to="/sessions/$sessionId"
      params={{ sessionId: id }}
      data-session={id}
      className={cn(listRowVariants({ size: "large" }), "group")}
    >
      <ChatIcon size={iconSize.md} className="text-fg-tertiary" />
      <span title={title} className="min-w-0 flex-1 truncate">
        {title || "Task"}
      </span>
      <StatusText tone={needsAttention ? "needs" : "working"} className="shrink-0 text-xs">
        {sessionStatus(session)}
      </StatusText>
      <span className="w-12 shrink-0 text-end text-meta tabular-nums">
        {formatMonthDay(sessionTimeSeconds(session))}
      </span>
      <NextIcon size={iconSize.md} className="text-fg-tertiary transition-colors group-hover:text-fg" />
    </Link>
  );
}

function sessionStatus({ needsAttention, turn }: Session): string {
  if (needsAttention) return "Needs you";
  return (turn?.state === "terminal" ? turn.outcome : turn?.state) || "Queued";
}
