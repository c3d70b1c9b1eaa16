import { Link } from "@tanstack/react-router";
import { ChevronRightIcon, iconSize } from "~/pages/ui/icons.tsx";

interface TaskLinkProps {
  readonly taskId: string;
  readonly title: string | undefined;
}

/** Leads from a heading to the task's page, with an arrow for whoever is about to follow it. */
export function TaskLink({ taskId, title }: TaskLinkProps) {
  return (
    <Link
      to="/sessions/$sessionId"
      params={{ sessionId: taskId }}
      className="group flex min-w-0 items-center gap-1 text-section"
    >
      <span className="truncate">{title || "Task"}</span>
      <ChevronRightIcon
        size={iconSize.md}
        className="text-fg-tertiary opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100"
      />
    </Link>
  );
}
