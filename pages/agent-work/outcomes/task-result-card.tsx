/*
 * Shows the end of one run as a card, or nothing when there is nothing to tell. The finish is
 * matched to the session's turn, the presented files are gathered from that turn or from the
 * thread, and both complete the finish before `runEndOf` judges it. That end picks the body: a
 * stopped or finished run, an explanation with advice, or a failure. While the presented files are
 * unknown, a follower is rendered along with the card or in its place. The memo at the end
 * compares chosen props only, so a new prop that may change has to be added to `watched`.
 */
import { type ComponentProps, memo, useState } from "react";
import type { PresentedFile, Session, Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { type RunEnd, runEndOf, type TaskFinish, turnForFinish } from "~/pages/threads/log/task-result.ts";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import { useThreadView } from "~/pages/threads/thread.ts";
import { useThreadSummary } from "~/pages/threads/threads.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { GrowOnResize } from "~/pages/ui/grow.tsx";
import { describeBlockedAdvice } from "../blockers/blocked-advice.ts";
import { isRetryableRunCode } from "../blockers/run-stop.ts";
import { DownloadTaskFiles } from "./download-task-files.tsx";
import { type AgainTarget, ExplanationBox } from "./explanation-box.tsx";
import {
  CloudLimitExplanation,
  GpuComputersBusyNotice,
  GpuFundsNotice,
  NoComputerExplanation,
  NoGpuFreeNotice,
  TaskFailureExplanation,
} from "./explanations.tsx";
import { FollowWhenNear } from "./follow-session-stream.tsx";
import { type OpenResult, publishedTaskFiles } from "./output-kinds.ts";
import { TaskFinishedBody } from "./task-finished-body.tsx";
import { TaskSection } from "./task-section.tsx";
import { taskCornerWords } from "./task-words.ts";
import { usePresentedPages } from "./use-presented-pages.ts";

interface TaskResultCardProps {
  readonly workspaceId: string;
  readonly taskId: string;
  /** Comes with a motion. */
  readonly appear: boolean;
  readonly title: string;
  readonly summary: Session | undefined;
  /**
   * The memo compares only its `at`, so another object with the same time doesn't draw the card
   * again.
   */
  readonly finished: TaskFinish;
  /** The times between which the run began; 0 and nothing leave that open. */
  readonly since: number;
  readonly until: number | undefined;
  /** The task has run again since. */
  readonly superseded: boolean;
  /**
   * Compared by identity, so a function made anew on each render of the parent defeats the memo.
   */
  readonly onOpenResult?: OpenResult | undefined;
  readonly onOpenFile?: ((path: string) => void) | undefined;
}

/** How one run of a task ended: what it made, or why it fell short and what helps. */
export const TaskResultCard = memo(
  function TaskResultCard(props: TaskResultCardProps) {
    const { workspaceId, taskId, appear, title, finished, since, until } = props;
    const { summary } = useThreadSummary(workspaceId, taskId, props.summary);
    // Undefined when the session's turn isn't the one that this finish belongs to.
    const turn = turnForFinish(summary?.turn, since, finished, until);
    const shownByTask = useThreadView(workspaceId, taskId, ({ presented }) =>
      presented.filter(({ turnId }) => turnId === finished.turnId),
    );
    const [isLost, setLost] = useState(false);
    // Three sources in order: the matched turn, then the thread's files for this run, then an
    // empty list. The last applies when the finish names no turn or the follower has reported a
    // loss. Undefined means not known yet, whereas an empty list means known to be none; the code
    // below relies on that difference.
    const presented = useLastKnown(turn?.presented ?? (finished.turnId && !isLost ? shownByTask : noFiles));
    const { isPage } = usePresentedPages(taskId);
    // Has to come after `presented`, which fills in the outputs of an unread result, and before
    // `runEndOf`, which judges the completed finish.
    const finish = completeFinish(finished, turn, presented);
    const end = runEndOf(finish, turn);
    const isStopped = end.state === "stopped";
    const isDone = end.state === "done";
    // An empty list is truthy, so following ends as soon as the answer is known, even if it is
    // that nothing was shown.
    const following = !presented && (
      <FollowWhenNear workspaceId={workspaceId} sessionId={taskId} onLost={() => setLost(true)} />
    );
    // A stopped run is measured by its presented files, a finished one by its outputs. If there
    // are none, only the follower is left, and only where files could still turn up: for a stopped
    // run or an unread result. Once the files are known to be none, this renders nothing.
    if (isStopped ? !presented?.length : isDone && !finish.outputs.length)
      return (isStopped || finished.unread) && following;
    const { onOpenResult, onOpenFile } = props;
    // Adds the run's turn as a fourth argument, so that a result is opened for this run; an empty
    // id is passed as undefined.
    const openResult: OpenResult | undefined =
      onOpenResult &&
      ((session, path, element) => onOpenResult(session, path, element, finish.turnId || undefined));
    const body = {
      workspaceId,
      taskId,
      finish,
      presented,
      endedAt: finish.at,
      onOpenResult: openResult,
      onOpenFile,
      earlierTurnId: props.superseded ? finish.turnId : undefined,
    };
    // A session on a turn that doesn't match makes this run a past one, even before `superseded`
    // says so. A summary that is missing or has no turn proves nothing, and the run then counts as
    // current.
    const isPast = props.superseded || (summary?.turn !== undefined && turn === undefined);
    const again = { workspaceId, taskId, endedAt: finished.at, isPast };
    const name = title || summary?.title || "Task";
    return (
      <Fold shown appear={appear}>
        {following}
        <GrowOnResize>
          <TaskSection
            id={turn && `task-${taskId}`}
            turnId={finish.turnId || undefined}
            taskId={taskId}
            title={name}
            corner={taskCornerWords(end)}
            bare={isDone}
          >
            {isStopped ? (
              <TaskFinishedBody {...body} stopped />
            ) : !end.isBroken ? (
              <FinishExplanation {...body} end={end} again={again} />
            ) : end.code === "no_computer" ? (
              <NoComputerExplanation runtimes={finish.failure?.runtimes ?? []} />
            ) : (
              <TaskFailureExplanation code={end.code} again={again} />
            )}
            {isDone && presented && (
              <div className="mt-2">
                <DownloadTaskFiles
                  workspaceId={workspaceId}
                  title={name}
                  files={publishedTaskFiles(finish.outputs, presented, isPage)}
                />
              </div>
            )}
          </TaskSection>
        </GrowOnResize>
      </Fold>
    );
  },
  (before, after) =>
    before.finished.at === after.finished.at && watched.every((name) => before[name] === after[name]),
);

/**
 * One shared array, because `useLastKnown` compares by identity. A new `[]` on each render would
 * set state each time, and React would stop with too many re-renders.
 */
const noFiles: readonly PresentedFile[] = [];

/** What a run showed stays known when the task goes on to another. */
function useLastKnown<Value>(value: Value | undefined): Value | undefined {
  const [last, setLast] = useState(value);
  // Setting state while rendering makes React render again at once. The comparison ends that after
  // one round, provided that the caller passes the same reference again.
  if (value !== undefined && value !== last) setLast(value);
  // The current value wins at once; the remembered one only stands in for a missing value.
  return value ?? last;
}

/** Everything else of a card's never changes by itself. */
const watched = [
  "summary",
  "since",
  "until",
  "superseded",
  "title",
  "workspaceId",
  "taskId",
  "onOpenResult",
  "onOpenFile",
] as const;

/** A result that was cut off is made up from what the task showed. */
function completeFinish(
  finish: TaskFinish,
  turn: Turn | undefined,
  presented: readonly PresentedFile[] | undefined,
): TaskFinish {
  // Takes the earlier of the two times: 1000 and 900 give 900. A missing or zero `finishedAt`
  // becomes `Infinity`, so `finish.at` stands.
  const at = Math.min(finish.at, timestampMs(turn?.finishedAt) || Infinity);
  if (!finish.unread) return { ...finish, at };
  // While the presented files are unknown the outputs are empty, and they are filled in on a later
  // render.
  return { ...finish, at, outputs: (presented ?? []).map(({ path, title }) => ({ path, title })) };
}

interface FinishExplanationProps extends ComponentProps<typeof TaskFinishedBody> {
  /**
   * Declared again because the body's own type has only the summary and the outputs, while
   * `failure` is needed here.
   */
  readonly finish: TaskFinish;
  readonly end: RunEnd;
  readonly again: AgainTarget;
}

/** A run that came to its end, though not always to its goal. */
function FinishExplanation({ end: { state, code }, again, ...body }: FinishExplanationProps) {
  const { failure, outputs } = body.finish;
  // Leaves out the summary, as `quiet` does, and shows only what was made.
  if (state === "done") return <TaskFinishedBody {...body} quiet />;
  // `failure` may be missing, in which case the runtimes are an empty list and the rest is
  // undefined.
  const { runtimes = [], limit, gpu } = failure ?? {};
  switch (code) {
    case "no_computer":
      return <NoComputerExplanation runtimes={runtimes} />;
    case "cloud_computer_limit":
      // The same code covers two limits, told apart by `gpu`.
      return gpu ? (
        <GpuComputersBusyNotice limit={limit} again={again} />
      ) : (
        <CloudLimitExplanation limit={limit} again={again} />
      );
    case "no_gpu":
      return <NoGpuFreeNotice again={again} />;
    case "gpu_funds":
      return <GpuFundsNotice />;
    default: {
      const advice = describeBlockedAdvice(code, state);
      // Without advice for the code, the task's own summary has to do the explaining, so the body
      // isn't quiet here.
      if (!advice) return <TaskFinishedBody {...body} />;
      // With advice, the box explains the end and the outputs follow without the summary. Trying
      // again is offered only for codes that `isRetryableRunCode` accepts.
      return (
        <ExplanationBox {...advice} again={isRetryableRunCode(code) ? again : undefined}>
          {outputs.length > 0 && <TaskFinishedBody {...body} quiet />}
        </ExplanationBox>
      );
    }
  }
}
