/*
 * Draws one row for a task in a chat: a mark, the title, and words on how the task stands.
 * `RunningTaskLine` and `StoppedTaskLine` derive the mark and the words from the task's state and
 * leave the layout to `TaskLine`. The row is a button that folds its steps when `onToggle` is
 * given, and otherwise a link to the task's page. The caller holds the open state; nothing here
 * stores it.
 */
import { Link } from "@tanstack/react-router";
import type { ReactNode } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ChevronDownIcon, ChevronRightIcon, TasksIcon } from "~/pages/ui/icons.tsx";
import { TriadLoader } from "~/pages/ui/progress.tsx";
import { ShimmerText } from "~/pages/ui/shimmer-text.tsx";
import { StateGlyph, type TaskState } from "~/pages/ui/state-glyph.tsx";
import { RunningTaskStatus } from "./running-task-status.tsx";
import { taskStateWords } from "./task-words.ts";

interface TaskLineProps {
  readonly taskId: string;
  /**
   * Must be unique on the page, since the id of the unfolded steps is built from it.
   */
  readonly lineId: string;
  readonly title: string;
  readonly open: boolean;
  /** Without it the line leads to the task's page. */
  readonly onToggle?: ((taskId: string, lineId: string, open: boolean) => void) | undefined;
}

interface TaskLineViewProps extends TaskLineProps {
  readonly mark?: ReactNode;
  /**
   * Makes the title shimmer.
   */
  readonly live?: boolean;
  /** How the task stands. */
  readonly children?: ReactNode;
}

/** The element that a task's line unfolds. */
export function taskStepsId(lineId: string): string {
  // Whoever renders the steps has to use this same id, or the button's `aria-controls` points at
  // nothing.
  return `${lineId}-steps`;
}

/** Names a task among the rows of a chat. */
function TaskLine({ taskId, lineId, title, open, onToggle, mark, live, children }: TaskLineViewProps) {
  // The tooltip keeps the title as given, so an untitled task reads "Task" but has an empty
  // tooltip.
  const shown = title || "Task";
  const name = live ? (
    <ShimmerText title={title} className="truncate">
      {shown}
    </ShimmerText>
  ) : (
    <span title={title} className="truncate">
      {shown}
    </span>
  );
  // A long title makes way for how the task stands.
  const look = "flex min-w-0 items-center gap-2 text-start transition-colors over:text-fg";
  const turning = (
    <ChevronRightIcon size={14} className={cn("-ms-1 transition-[rotate]", open && "rotate-90")} />
  );
  // Undefined without `onToggle`, which selects the link below. `aria-controls` is set only while
  // the line is open.
  const toggle = onToggle && {
    type: "button" as const,
    "aria-expanded": open,
    "aria-controls": open ? taskStepsId(lineId) : undefined,
    // Reports the state that is wanted, not the present one: a click on a folded line passes
    // `true`.
    onClick: () => onToggle(taskId, lineId, !open),
  };
  // Without a mark, a foldable line puts its chevron in the mark's column, and the one after the
  // title is dropped. The test is for undefined alone, so a `null` mark wouldn't count as a fold.
  const isFold = toggle !== undefined && mark === undefined;
  const Chevron = open ? ChevronDownIcon : ChevronRightIcon;
  return (
    <div className="flex min-h-6 min-w-0 items-center gap-2 text-sm text-fg-tertiary">
      {!isFold && (
        <span className="grid size-4 shrink-0 place-items-center">{mark ?? <TasksIcon size={14} />}</span>
      )}
      {toggle ? (
        <button {...toggle} className={look}>
          {isFold && (
            <span className="grid size-4 shrink-0 place-items-center">
              <Chevron size={14} />
            </span>
          )}
          {name}
          {!isFold && turning}
        </button>
      ) : (
        <Link to="/sessions/$sessionId" params={{ sessionId: taskId }} className={look}>
          {name}
          {turning}
        </Link>
      )}
      {children}
    </div>
  );
}

interface RunningTaskLineProps extends TaskLineProps {
  readonly workspaceId: string;
  readonly task: Session;
}

/** A task at work, with what it does right now. */
export function RunningTaskLine({ workspaceId, task, title, ...line }: RunningTaskLineProps) {
  // The state also picks the mark: `needs` gets a glyph and any other state the loader. There is a
  // mark either way, so a running line has its chevron after the title.
  const { state, words } = taskStateWords(task);
  return (
    <TaskLine
      {...line}
      title={title || task.title}
      live={state === "queued" || state === "working"}
      mark={state === "needs" ? <StateGlyph state="needs" label={false} /> : <TriadLoader />}
    >
      <RunningTaskStatus workspaceId={workspaceId} task={task} state={state} words={words} />
    </TaskLine>
  );
}

/**
 * A state without an entry here gets neither words nor a mark.
 */
const stoppedWords: Readonly<Partial<Record<TaskState, string>>> = {
  stopped: "Stopped",
  blocked: "Stopped short",
  failed: "Couldn’t finish",
};

/** A task that isn't at work. Only one that fell short says so. */
export function StoppedTaskLine({ state, ...line }: TaskLineProps & { readonly state: TaskState }) {
  // For a finished task this is undefined, and so is the mark, which lets a foldable line show the
  // chevron in that place.
  const words = stoppedWords[state];
  return (
    <TaskLine {...line} mark={words && <StateGlyph state={state} label={false} />}>
      {words && <span className="shrink-0">{words}</span>}
    </TaskLine>
  );
}
