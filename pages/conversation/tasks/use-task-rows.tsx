import { type ComponentProps, type ReactElement, use, useEffect, useMemo, useState } from "react";
import type { Entry, Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AnsweredPage } from "~/pages/agent-work/asks/questions/answered-page.tsx";
import { TaskResultCard } from "~/pages/agent-work/outcomes/task-result-card.tsx";
import { taskEndWords, taskStateWords } from "~/pages/agent-work/outcomes/task-words.ts";
import { pushTo } from "~/pages/base/group-by.ts";
import { mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { useShared } from "~/pages/base/shared-value.ts";
import { AgentPagesContext } from "~/pages/threads/log/contexts.ts";
import { messageOf } from "~/pages/threads/log/entry-texts.ts";
import type { PlacedRow } from "~/pages/threads/log/row-order.ts";
import type { TaskIndex, TaskRun } from "~/pages/threads/log/task-index.ts";
import { runEndOf, type TaskFinish } from "~/pages/threads/log/task-result.ts";
import { isSuperseded, isTaskRunning, taskRowNames } from "~/pages/threads/log/task-runs.ts";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import { usePlaySoundOnCue } from "~/pages/ui/sound.ts";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";
import { TaskLineRow } from "./task-line-row.tsx";
import type { UnfoldedTask } from "./use-unfolded-task.ts";

interface TaskRow extends PlacedRow {
  readonly content: ReactElement<object>;
}

export interface ChatTasks {
  readonly workspaceId: string;
  readonly entries: readonly Entry[];
  readonly index: TaskIndex;
  /** The sessions of the chat's tasks, as far as they are known. */
  readonly sessions: readonly Session[];
  /** The chat has caught up: what comes now is new. */
  readonly ready: boolean;
  /** Messages of the person's are on their way. */
  readonly hasUnlogged: boolean;
  /** The turn that the agent is at; its results wait for its words. */
  readonly busyTurnId: string | undefined;
  /** The names that rows got before. */
  readonly names: ReadonlyMap<string, string>;
  readonly isSettled: (entry: Entry) => boolean;
  /** The entry came after the chat was first shown. */
  readonly isNew: (seq: bigint) => boolean;
  readonly unfolded: UnfoldedTask;
  readonly onReply: (taskId: string) => void;
  readonly onAnswer: (taskId: string) => void;
}

/** The rows of a chat's tasks: the lines that name them, and how their runs ended. */
export function useTaskRows(chat: ChatTasks) {
  const { workspaceId, entries, index, hasUnlogged, busyTurnId, isSettled, unfolded } = chat;
  const { onOpen, onOpenResult } = use(MessageFilesContext);
  const tasks = useMemo(() => new Map(chat.sessions.map((task) => [task.id, task])), [chat.sessions]);
  const runs = useMemo(() => summarizeRuns(index), [index]);
  const { names, remembered } = taskRowNames(index, (taskId) => tasks.get(taskId)?.turn, chat.names);
  const running = [...index.latest.values()]
    .filter((run) => tasks.has(run.taskId) && isTaskRunning(run, tasks.get(run.taskId)))
    .map(({ taskId }) => taskId);
  const leaving = useLeavingTasks(running);
  usePlaySoundOnCue("result", runs.lastMade, chat.ready);
  const lastTalk = useMemo(
    () => entries.findLast((entry) => messageOf(entry)?.text.trim())?.seq ?? 0n,
    [entries],
  );

  const line = (taskId: string, lineId: string, state: TaskState | undefined) => ({
    workspaceId,
    taskId,
    lineId,
    state,
    title: index.titles.get(taskId) ?? "",
    task: tasks.get(taskId),
    open: unfolded.isOpen(taskId, lineId, running.includes(taskId) === (state === undefined)),
    onToggle: unfolded.toggle,
    onReply: chat.onReply,
    onAnswer: chat.onAnswer,
  });

  /** How a line among the messages says that the task stands: by its last run that ended. */
  const standingOf = (taskId: string): TaskState => {
    const task = tasks.get(taskId);
    const finished = runs.finished.get(taskId);
    const hasGoneOn = !running.includes(taskId) && isSuperseded(index.latest.get(taskId)!, task?.turn);
    if (finished && !hasGoneOn) return taskEndWords(runEndOf(finished)).state;
    return task ? taskStateWords(task).state : "done";
  };

  const lineAt = (taskId: string, seq: bigint): TaskRow => {
    const isLast = seq >= lastTalk && !hasUnlogged && !running.includes(taskId);
    // The line at the end of the chat stays where it is when nothing has followed it.
    const id = `${isLast ? "working" : "task"}-${taskId}`;
    return { id, seq, inPlace: true, content: <TaskLineRow {...line(taskId, id, standingOf(taskId))} /> };
  };

  const resultAt = (run: TaskRun, entry: Entry): readonly TaskRow[] => {
    const { key, taskId, title, finished, since, until } = run;
    if (!finished || finished.stoppedBy === "parent") return [];
    const content = (
      <TaskResult
        workspaceId={workspaceId}
        taskId={taskId}
        appear={!isSettled(entry)}
        title={title || (index.titles.get(taskId) ?? "")}
        summary={tasks.get(taskId)}
        finished={finished}
        since={since}
        until={until}
        superseded={index.latest.get(taskId) !== run}
        onOpenResult={onOpenResult}
        onOpenFile={onOpen}
      />
    );
    const id = `task-${names.get(key) ?? key}:result`;
    // What belongs to an earlier answer doesn't go below the later ones that the person has seen since.
    return [{ id, seq: entry.seq, inPlace: run.ended! > entry.seq, content }];
  };

  return {
    /** What stands under an entry of the log. */
    at: (entry: Entry): readonly TaskRow[] => {
      const { seq, turnId } = entry;
      const housed = index.homes.get(messageOf(entry)?.messageId ?? "") ?? [];
      const told = [...housed, ...(runs.homeless.get(seq) ?? [])].filter(
        (taskId) => runs.finished.has(taskId) || !running.includes(taskId),
      );
      const waiting = turnId === busyTurnId ? [] : (index.waiting.get(seq) ?? []);
      const ended = [...(index.reported.get(seq) ?? []), ...waiting];
      return [...told.map((taskId) => lineAt(taskId, seq)), ...ended.flatMap((run) => resultAt(run, entry))];
    },
    /** The tasks at work, at the end of the chat. `taken` are the ids of the rows before them. */
    running: (taken: ReadonlySet<string>): readonly TaskRow[] =>
      leaving.flatMap((taskId) => {
        const id = `working-${taskId}`;
        if (taken.has(id)) return [];
        const isLeaving = !running.includes(taskId);
        const content = (
          <TaskLineRow
            {...line(taskId, id, undefined)}
            appear={chat.isNew(index.latest.get(taskId)?.seq ?? 0n)}
            leaving={isLeaving}
          />
        );
        return [{ id, waits: true, content }];
      }),
    names: remembered,
  };
}

function TaskResult(props: ComponentProps<typeof TaskResultCard>) {
  const { workspaceId, taskId, superseded } = props;
  return (
    <>
      {!superseded && <TaskPages workspaceId={workspaceId} taskId={taskId} />}
      <TaskResultCard {...props} />
    </>
  );
}

interface TaskPagesProps {
  readonly workspaceId: string;
  readonly taskId: string;
}

/** The questions that a task asked in pages, as they were answered. */
function TaskPages({ workspaceId, taskId }: TaskPagesProps) {
  const answered = useShared(AgentPagesContext, (pages) => pages.answered);
  return [...answered.values()]
    .filter(({ sessionId }) => sessionId === taskId)
    .map((page) => <AnsweredPage key={page.id} workspaceId={workspaceId} page={page} />);
}

interface RunSummary {
  /** The entry at which something to look at or to hear was last made; nothing before the first. */
  readonly lastMade: string | undefined;
  /** How the last run of a task that ended went. */
  readonly finished: ReadonlyMap<string, TaskFinish>;
  /** The tasks that no message tells of, by the entry at which they became known. */
  readonly homeless: ReadonlyMap<bigint, readonly string[]>;
}

function summarizeRuns({ starts, housed }: TaskIndex): RunSummary {
  const finished = new Map<string, TaskFinish>();
  const homeless = new Map<bigint, string[]>();
  const known = new Set<string>(housed);
  let lastMade = 0n;
  for (const run of [...starts.values()].flat()) {
    if (run.finished) finished.set(run.taskId, run.finished);
    const hasMade = run.finished?.outputs.some(({ path }) => mediaPathPattern.test(path));
    if (hasMade && run.ended && run.ended > lastMade) lastMade = run.ended;
    if (known.has(run.taskId)) continue;
    known.add(run.taskId);
    pushTo(homeless, run.seq, run.taskId);
  }
  return { lastMade: lastMade ? String(lastMade) : undefined, finished, homeless };
}

const leavingMs = 250;

/** The tasks at work, and for a moment those that no longer are. */
function useLeavingTasks(running: readonly string[]): readonly string[] {
  const [kept, setKept] = useState(running);
  const all = [...kept, ...running.filter((taskId) => !kept.includes(taskId))];
  if (all.length > kept.length) setKept(all);
  const present = running.join(" ");
  useEffect(() => {
    const timer = setTimeout(() => setKept(present ? present.split(" ") : []), leavingMs);
    return () => clearTimeout(timer);
  }, [present]);
  return all;
}
