import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isTurnActive, waitingOnOf } from "~/pages/threads/model/turns.ts";
import { RenderFramesLabel, runningRenderCall } from "~/pages/threads/processes/render-frames.tsx";
import { useThread } from "~/pages/threads/thread.ts";
import { useHeldText } from "~/pages/threads/words/held-text.ts";
import { stepLabelOrThinking } from "~/pages/threads/words/step-label.ts";
import { progressPhaseText, runningStepCall } from "~/pages/threads/words/task-activity.ts";
import { cn } from "~/pages/ui/class-names.ts";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";

interface RunningTaskStatusProps {
  readonly workspaceId: string;
  readonly task: Session;
  readonly state: TaskState;
  /** While empty, the task's own log tells what it does. */
  readonly words: string;
}

export function RunningTaskStatus({ workspaceId, task, state, words }: RunningTaskStatusProps) {
  const colour = state === "needs" ? "text-fg" : state === "failed" ? "text-danger-fg" : "text-fg-tertiary";
  return (
    <span role="status" aria-live="off" className={cn("max-w-3/4 shrink-0 truncate", colour)}>
      {words || <PresentStep workspaceId={workspaceId} task={task} />}
    </span>
  );
}

function PresentStep({ workspaceId, task }: Pick<RunningTaskStatusProps, "workspaceId" | "task">) {
  const { id: sessionId, turn } = task;
  const { entries, running } = useThread(workspaceId, sessionId, false);
  const call = runningStepCall(entries, running);
  const text = (call && stepLabelOrThinking(call)) || progressPhaseText(turn?.progress) || "Working on it";
  const mayRender = isTurnActive(turn?.state) || waitingOnOf(task) === "command";
  const processId = mayRender ? runningRenderCall(entries) : "";
  return (
    <>
      {useHeldText(text)}
      {processId && (
        <RenderFramesLabel workspaceId={workspaceId} sessionId={sessionId} processId={processId} />
      )}
    </>
  );
}
