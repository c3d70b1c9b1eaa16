import { Link } from "@tanstack/react-router";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ChevronRightIcon, iconSize } from "~/pages/ui/icons.tsx";

interface TaskLinkProps {
  readonly taskId: string;
  /** In place of the task's own. */
  readonly title?: string | undefined;
  readonly task?: Pick<Session, "title"> | undefined;
}

/** Leads to a task's page. */
export function TaskLink({ className, ...link }: TaskLinkProps & { readonly className?: string }) {
  return (
    <Link
      to="/sessions/$sessionId"
      params={{ sessionId: link.taskId }}
      className={cn("min-w-0 truncate", className)}
    >
      {titleOf(link)}
    </Link>
  );
}

/** The same as a heading, with an arrow for whoever is about to follow it. */
export function TaskLinkWithArrow(link: TaskLinkProps) {
  return (
    <Link
      to="/sessions/$sessionId"
      params={{ sessionId: link.taskId }}
      className="group flex min-w-0 items-center gap-1 text-section"
    >
      <span className="truncate">{titleOf(link)}</span>
      <ChevronRightIcon
        size={iconSize.md}
        className="text-fg-tertiary opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100"
      />
    </Link>
  );
}

function titleOf({ title, task }: TaskLinkProps): string {
  return title || task?.title || "Task";
}
