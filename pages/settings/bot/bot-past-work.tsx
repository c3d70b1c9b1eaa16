import { Link } from "@tanstack/react-router";
import { backgroundTasks, sessionTimeSeconds } from "~/pages/threads/background-tasks.ts";
import { formatMonthDay } from "~/pages/threads/data/month-day.ts";
import { OlderSessionsButton } from "~/pages/threads/older-sessions-button.tsx";
import { useThreads } from "~/pages/threads/threads.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { ListRowMeta, ListRowText, listRowVariants } from "~/pages/ui/rows.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";

interface BotPastWorkProps {
  readonly workspaceId: string;
  /** One of them is being opened. */
  readonly onOpen: () => void;
}

/** What the bot worked on beside the chat. */
export function BotPastWork({ workspaceId, onOpen }: BotPastWorkProps) {
  const { threads, loaded, error } = useThreads(workspaceId);
  if (error) return <ErrorNotice variant="banner">{error}</ErrorNotice>;
  if (!loaded)
    return (
      <Skeleton label="Loading past work">
        <SkeletonRows count={3} />
      </Skeleton>
    );
  const tasks = backgroundTasks(threads);
  return (
    <div>
      {tasks.length === 0 && <p className="text-sm text-fg-secondary">Nothing yet.</p>}
      <ul className="flex flex-col gap-px">
        {tasks.map((task) => (
          <li key={task.id}>
            <Link
              to="/sessions/$sessionId"
              params={{ sessionId: task.id }}
              data-session={task.id}
              className={listRowVariants()}
              onClick={onOpen}
            >
              <ListRowText>{task.title || "Untitled"}</ListRowText>
              <ListRowMeta>{formatMonthDay(sessionTimeSeconds(task))}</ListRowMeta>
            </Link>
          </li>
        ))}
      </ul>
      <OlderSessionsButton workspaceId={workspaceId} />
    </div>
  );
}
