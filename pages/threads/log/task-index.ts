import {
  type Entry,
  type Message,
  StepKind,
  type SubagentUpdate,
  type ToolResult,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { pushTo } from "~/pages/base/group-by.ts";
import { textOf } from "~/pages/base/records.ts";
import { timestampMs } from "../model/timestamps.ts";
import { parseCallArguments } from "./call-arguments.ts";
import { isAgentText, messageOf } from "./entry-texts.ts";
import { parseSubagentResults, startedTaskId } from "./subagent-results.ts";
import { parseTaskResult, readTaskResult, type TaskFinish } from "./task-result.ts";

/** One run of a task, as the log of the chat that started it tells. */
export interface TaskRun {
  readonly key: string;
  readonly taskId: string;
  readonly title: string;
  /** The entry at which the run became known. */
  readonly seq: bigint;
  /** When the message was sent that started the run, in milliseconds; 0 for a first run. */
  readonly since: number;
  readonly turn?: string | undefined;
  /** When the first message came in while it ran. */
  readonly until?: number | undefined;
  readonly finished?: TaskFinish | undefined;
  /** The entry at which it finished. */
  readonly ended?: bigint | undefined;
}

/** Something that the agent did with a task. */
export interface TaskAct {
  readonly key: string;
  readonly taskId: string;
  readonly title: string;
  readonly act: "started" | "answered" | "stopped";
}

export interface TaskIndex {
  /** The runs that became known at an entry. */
  readonly starts: ReadonlyMap<bigint, readonly TaskRun[]>;
  /** The finished runs to report at an entry. */
  readonly reported: ReadonlyMap<bigint, readonly TaskRun[]>;
  /** The finished runs that nothing has followed yet, by the entry of their end. */
  readonly waiting: ReadonlyMap<bigint, readonly TaskRun[]>;
  /** By task. */
  readonly latest: ReadonlyMap<string, TaskRun>;
  readonly titles: ReadonlyMap<string, string>;
  /** The acts to tell under an agent's message. */
  readonly marks: ReadonlyMap<string, readonly TaskAct[]>;
  /** The tasks whose start is told under an agent's message. */
  readonly homes: ReadonlyMap<string, readonly string[]>;
  readonly housed: ReadonlySet<string>;
}

/** Finds the tasks that a chat's log tells of: their runs, and where each start, act and result belongs. */
export function buildTaskIndex(entries: readonly Entry[]): TaskIndex {
  const runs = new TaskRuns();
  entries.forEach((entry, index) => runs.read(entry, index));
  const { starts, latest, titles } = runs;
  return { starts, latest, titles, ...placeActs(entries, runs), ...placeResults(entries, runs.finishedAt) };
}

interface FollowUp {
  readonly key: string;
  readonly seq: bigint;
  readonly time: number;
}

type GrowingRun = { -readonly [Field in keyof TaskRun]: TaskRun[Field] } & {
  /** Messages that came in while it ran; those it ended before reading start the next run. */
  followUps: readonly FollowUp[];
};

interface Call {
  readonly kind: StepKind;
  /** The index of the entry that holds it. */
  readonly at: number;
  readonly title: string;
  /** The task that it messages or stops. */
  readonly taskId: string;
  readonly time: number;
  readonly answers: boolean;
}

interface PlacedAct extends TaskAct {
  readonly at: number;
}

const startKinds: ReadonlySet<StepKind> = new Set([StepKind.START_TASK, StepKind.LOOK]);
const unknownCall: Call = {
  kind: StepKind.UNSPECIFIED,
  at: -1,
  title: "",
  taskId: "",
  time: 0,
  answers: false,
};

class TaskRuns {
  readonly starts = new Map<bigint, GrowingRun[]>();
  readonly latest = new Map<string, GrowingRun>();
  readonly titles = new Map<string, string>();
  readonly finishedAt = new Map<bigint, GrowingRun[]>();
  readonly acts: PlacedAct[] = [];
  /** The indexes of the entries at which a task ended by itself. */
  readonly ends = new Map<string, number[]>();
  readonly #calls = new Map<string, Call>();
  readonly #endedTurns = new Set<string>();

  read(entry: Entry, index: number): void {
    const { body, seq } = entry;
    const time = timestampMs(entry.createdAt);
    if (body.case === "message" && body.value.role === "agent") this.#readCalls(body.value, index, time);
    if (body.case === "toolResult" && !body.value.error) this.#readResult(body.value, seq, index, time);
    if (body.case === "subagentUpdate") this.#readUpdate(body.value, seq, index, time);
  }

  #readCalls({ toolCalls }: Message, at: number, time: number): void {
    for (const call of toolCalls) {
      const kind = call.step?.kind ?? StepKind.UNSPECIFIED;
      const toTask = kind === StepKind.MESSAGE_TASK || kind === StepKind.STOP_TASK;
      const { subagent_id: taskId, answers } = toTask ? parseCallArguments(call) : {};
      this.#calls.set(call.id, {
        kind,
        at,
        title: startKinds.has(kind) ? (call.step?.subject ?? "") : "",
        taskId: textOf(taskId),
        time,
        answers: !!answers,
      });
    }
  }

  #readResult({ callId, text }: ToolResult, seq: bigint, index: number, time: number): void {
    const call = this.#calls.get(callId) ?? unknownCall;
    if (startKinds.has(call.kind)) {
      const taskId = startedTaskId(text);
      if (taskId) {
        this.#start(seq, taskId, call.title);
        if (call.title && !this.titles.get(taskId)) this.titles.set(taskId, call.title);
        this.#act("started", callId, taskId, call);
      }
    }
    if (startKinds.has(call.kind) || call.kind === StepKind.AWAIT_TASKS) {
      const { finished, running, unread } = parseSubagentResults(text);
      if (startKinds.has(call.kind))
        for (const taskId of [...finished.keys(), ...running, ...unread])
          this.#start(seq, taskId, call.title);
      for (const [taskId, { result, endedAt, status, turnId }] of finished) {
        const finish = readTaskResult(result, endedAt || time, status, turnId);
        this.#start(seq, taskId, this.titles.get(taskId) ?? call.title, turnId);
        this.#finish(seq, index, taskId, finish, endedAt);
      }
      for (const taskId of unread) {
        this.#start(seq, taskId, this.titles.get(taskId) ?? call.title);
        this.#finish(seq, index, taskId, { ...readTaskResult({}, time), unread: true }, 0);
      }
    }
    const { taskId } = call;
    if (!taskId) return;
    if (call.kind === StepKind.STOP_TASK) {
      this.#act("stopped", callId, taskId, call);
      return;
    }
    if (call.answers) this.#act("answered", callId, taskId, call);
    this.#message({ key: callId, seq, time: call.time }, taskId);
  }

  #readUpdate(update: SubagentUpdate, seq: bigint, index: number, time: number): void {
    const { subagentId, kind, title, turnId, result, status } = update;
    this.#start(seq, subagentId, title, turnId);
    if (kind === "finished") {
      const endedAt = timestampMs(update.endedAt);
      this.#finish(seq, index, subagentId, parseTaskResult(result, endedAt || time, status, turnId), endedAt);
    }
    if (title) this.titles.set(subagentId, title);
  }

  #act(act: TaskAct["act"], key: string, taskId: string, { at }: Call): void {
    this.acts.push({ key, taskId, title: this.titles.get(taskId) ?? "", act, at });
  }

  #start(seq: bigint, taskId: string, title: string, turn = ""): void {
    if (this.#endedTurns.has(turn)) return;
    const latest = this.latest.get(taskId);
    if (latest && !latest.finished) {
      if (turn) latest.turn ??= turn;
      return;
    }
    if (latest && !turn) return;
    const key = `${taskId}:${seq}`;
    this.#add({ key, taskId, title, seq, since: 0, turn: turn || undefined, followUps: [] });
  }

  #add(run: GrowingRun): void {
    pushTo(this.starts, run.seq, run);
    this.latest.set(run.taskId, run);
    if (run.title) this.titles.set(run.taskId, run.title);
  }

  #message(followUp: FollowUp, taskId: string): void {
    const latest = this.latest.get(taskId);
    if (!latest || latest.finished) {
      this.#addAfter([followUp], taskId);
      return;
    }
    latest.until ??= followUp.time;
    latest.followUps = [...latest.followUps, followUp];
  }

  /** The first message starts the run, the others came in while it ran. */
  #addAfter([first, ...followUps]: readonly FollowUp[], taskId: string): void {
    if (!first) return;
    const title = this.titles.get(taskId) ?? "";
    const { key, seq, time: since } = first;
    this.#add({ key, taskId, title, seq, since, until: followUps[0]?.time, followUps });
  }

  #finish(seq: bigint, index: number, taskId: string, finish: TaskFinish, endedAt: number): void {
    const run = this.latest.get(taskId);
    if (!run || run.finished || this.#endedTurns.has(finish.turnId)) return;
    run.finished = finish;
    run.ended = seq;
    run.turn ??= finish.turnId || undefined;
    pushTo(this.finishedAt, seq, run);
    if (finish.turnId) this.#endedTurns.add(finish.turnId);
    if (finish.stoppedBy !== "parent") pushTo(this.ends, taskId, index);
    if (endedAt)
      this.#addAfter(
        run.followUps.filter(({ time }) => time > endedAt),
        taskId,
      );
  }
}

function placeActs(
  entries: readonly Entry[],
  { acts, ends }: TaskRuns,
): Pick<TaskIndex, "marks" | "homes" | "housed"> {
  const marks = new Map<string, TaskAct[]>();
  const homes = new Map<string, string[]>();
  const housed = new Set<string>();
  for (const { at, ...act } of acts) {
    const end = ends.get(act.taskId)?.find((index) => index > at);
    const home = entries[homeOf(entries, at, end) ?? -1];
    const messageId = home && messageOf(home)?.messageId;
    if (!messageId) continue;
    if (act.act !== "started") pushTo(marks, messageId, act);
    else if (!housed.has(act.taskId)) {
      housed.add(act.taskId);
      pushTo(homes, messageId, act.taskId);
    }
  }
  return { marks, homes, housed };
}

/** An act is told under what the agent says next, before the task ends; else under what it said before. */
function homeOf(entries: readonly Entry[], at: number, end: number | undefined): number | undefined {
  const turnId = entries[at]?.turnId;
  let isOver = false;
  let index = at;
  for (; entries[index]?.turnId === turnId && index >= 0 && index < entries.length; index++) {
    const entry = entries[index]!;
    if ((end === undefined || index < end) && isAgentText(entry)) return index;
    isOver ||= entry.body.case === "turnOutcome";
  }
  if (!isOver && end === undefined && index >= entries.length) return undefined;
  for (index = at - 1; index >= 0 && entries[index]?.turnId === turnId; index--)
    if (isAgentText(entries[index]!)) return index;
  return at;
}

/**
 * Results wait for the agent's next words, so that they stand below what it says about them. When the person wrote to
 * a task by themselves, the agent may have nothing to say: what came of it then stands with what the task made before.
 */
function placeResults(
  entries: readonly Entry[],
  finishedAt: ReadonlyMap<bigint, readonly TaskRun[]>,
): Pick<TaskIndex, "reported" | "waiting"> {
  const reported = new Map<bigint, TaskRun[]>();
  const waiting = new Map<bigint, TaskRun[]>();
  if (finishedAt.size === 0) return { reported, waiting };
  /** Where each task last had a result, and where each turn began. */
  const places = new Map<string, bigint>();
  const beginnings = new Map<string, bigint>();
  const report = (run: TaskRun, seq: bigint): void => {
    pushTo(reported, seq, run);
    places.set(run.taskId, seq);
  };
  const earlierPlace = ({ taskId, since }: TaskRun) => (since === 0 ? places.get(taskId) : undefined);
  let pending: TaskRun[] = [];
  for (const entry of entries) {
    const { seq, turnId } = entry;
    if (!beginnings.has(turnId)) beginnings.set(turnId, seq);
    const isText = isAgentText(entry);
    if (pending.length && (isText || messageOf(entry)?.role === "user")) {
      for (const run of pending) {
        const earlier = earlierPlace(run);
        const isTold = isText && (earlier === undefined || beginnings.get(turnId)! > run.ended!);
        report(run, isTold ? seq : (earlier ?? run.ended!));
      }
      pending = [];
    }
    pending.push(...(finishedAt.get(seq) ?? []));
  }
  for (const run of pending) {
    const earlier = earlierPlace(run);
    if (earlier === undefined) pushTo(waiting, run.ended!, run);
    else report(run, earlier);
  }
  return { reported, waiting };
}
