import type { Session, Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { TaskIndex, TaskRun } from "./task-index.ts";
import { turnForFinish } from "./task-result.ts";

/** The task went on after the run that the log tells of last. */
export function isSuperseded({ finished, since, until }: TaskRun, turn: Turn | undefined): boolean {
  return finished !== undefined && turn !== undefined && !turnForFinish(turn, since, finished, until);
}

export function isTaskRunning(latest: TaskRun, task: Pick<Session, "turn"> | undefined): boolean {
  const turn = task?.turn;
  return turn?.state !== "terminal" && (!latest.finished || isSuperseded(latest, turn));
}

interface TaskRowNames {
  /** By the run's key. */
  readonly names: ReadonlyMap<string, string>;
  /** Every id that a run ever went by, with the name it got. */
  readonly remembered: ReadonlyMap<string, string>;
}

/** Names every run for its row, and keeps the name when more becomes known about the run. */
export function taskRowNames(
  { starts, latest }: TaskIndex,
  turnOf: (taskId: string) => Turn | undefined,
  remembered: ReadonlyMap<string, string>,
): TaskRowNames {
  const names = new Map<string, string>();
  const known = new Map(remembered);
  const used = new Set<string>();
  for (const run of [...starts.values()].flat()) {
    const { key, taskId, turn, finished, ended, since, until } = run;
    const isOpen = !turn && !finished && latest.get(taskId) === run;
    const current = isOpen ? turnForFinish(turnOf(taskId), since, undefined, until)?.id : undefined;
    const ids = [turn, current, key, ended === undefined ? undefined : `${taskId}:${ended}`].filter(
      (id) => id !== undefined,
    );
    const name =
      ids.map((id) => known.get(id)).find((old) => old !== undefined && !used.has(old)) ??
      ids.find((id) => !used.has(id)) ??
      `${ids[0]}:${used.size}`;
    used.add(name);
    names.set(key, name);
    for (const id of ids) known.set(id, name);
  }
  return { names, remembered: known };
}
