import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { RunningTaskLine, StoppedTaskLine, taskStepsId } from "~/pages/agent-work/outcomes/task-line.tsx";
import { Fold } from "~/pages/ui/fold.tsx";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";
import { TaskCard } from "./task-card.tsx";
import { TaskUnfoldRegion } from "./task-unfold-region.tsx";

interface TaskLineRowProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly lineId: string;
  readonly title: string;
  /** The task's session, once it is known. */
  readonly task: Session | undefined;
  /** How it stands; nothing while it is at work. */
  readonly state: TaskState | undefined;
  readonly open: boolean;
  readonly appear?: boolean;
  readonly leaving?: boolean;
  readonly onToggle: (taskId: string, lineId: string, open: boolean) => void;
  readonly onReply: (taskId: string) => void;
  readonly onAnswer: (taskId: string) => void;
}

/** A task in a chat, which unfolds to its steps. */
export function TaskLineRow(props: TaskLineRowProps) {
  const { workspaceId, taskId, lineId, title, task, state, open, appear, leaving, onToggle } = props;
  const line = { taskId, lineId, title, open, onToggle: task && onToggle };
  return (
    <Fold shown={!leaving} appear={appear ?? false} className="work-task-line">
      {/* Its steps are not read out: what it asks and how it ends is told elsewhere. */}
      <div id={lineId} data-task={taskId} data-unfolded={open || undefined} aria-live="off">
        {state === undefined && task ? (
          <RunningTaskLine {...line} workspaceId={workspaceId} task={task} />
        ) : (
          <StoppedTaskLine {...line} state={state ?? "done"} />
        )}
        {task && (
          <TaskUnfoldRegion open={open} appear>
            <div id={taskStepsId(lineId)} className="pt-2">
              <TaskCard
                workspaceId={workspaceId}
                task={task}
                live={state === undefined}
                onReply={props.onReply}
                onAnswer={props.onAnswer}
              />
            </div>
          </TaskUnfoldRegion>
        )}
      </div>
    </Fold>
  );
}
