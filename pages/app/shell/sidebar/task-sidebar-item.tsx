/*
 * Draws the tasks that belong to one sidebar entry as an indented list of links to their sessions.
 * The list passes each item to a row, which compares the current path with the task's own to mark
 * the open one, and a badge turns the task's state into a glyph with a text label.
 */
import { Link, useLocation } from "@tanstack/react-router";
import { cn } from "~/pages/ui/class-names.ts";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
import { type TaskItem, type TaskSidebarState, taskStateLabels } from "../sidebar-tasks.ts";

interface TaskSidebarListProps {
  /** Whose tasks they are. */
  readonly owner: string;
  readonly items: readonly TaskItem[];
}

/** The tasks under a conversation's entry. */
export function TaskSidebarList({ owner, items }: TaskSidebarListProps) {
  // Without tasks there is no list at all, so no empty element with a label is announced or takes
  // up margin.
  if (items.length === 0) return null;
  return (
    <ul aria-label={`${owner}’s tasks`} className="mb-1 flex flex-col gap-px ps-9">
      {items.map((item) => (
        <li key={item.id} className="animate-enter">
          <TaskSidebarItem item={item} />
        </li>
      ))}
    </ul>
  );
}

interface TaskSidebarItemProps {
  readonly item: TaskItem;
}

function TaskSidebarItem({ item }: TaskSidebarItemProps) {
  // Selecting a boolean means the row renders again when the answer flips, not on each navigation.
  // The path must match in full: for a task with id "a", "/sessions/a" counts and "/sessions/a/b"
  // doesn't.
  const isCurrent = useLocation({ select: ({ pathname }) => pathname === `/sessions/${item.id}` });
  return (
    <Link
      to="/sessions/$sessionId"
      params={{ sessionId: item.id }}
      activeOptions={{ exact: true, includeSearch: false }}
      aria-current={isCurrent ? "page" : undefined}
      title={item.title}
      className={cn(listRowVariants({ size: "compact" }), "text-fg-secondary pointer-coarse:h-11")}
    >
      <span className="min-w-0 flex-1 truncate">{item.title}</span>
      <TaskStateBadge state={item.state} />
    </Link>
  );
}

/** A task's state as a small picture that says its name when pointed at. */
function TaskStateBadge({ state }: { readonly state: TaskSidebarState }) {
  // Serves both as the tooltip and as the glyph's label, so the two can't differ.
  const label = taskStateLabels[state];
  return (
    <span title={label} className="inline-flex shrink-0">
      <StateGlyph state={state} label={label} />
    </span>
  );
}
