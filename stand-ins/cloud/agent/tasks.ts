import { randomUUID } from "node:crypto";
import { create, type JsonObject } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { FinishEnd, StepKind, SubmissionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import type { Thread } from "./thread.ts";
import type { Work } from "./work.ts";

export interface Task {
  readonly title: string;
  /** What the chat writes into the task. */
  readonly brief: string;
  /** The work it does, one of `jobs`. */
  readonly job: string;
}

interface Result {
  readonly summary: string;
  readonly outputs?: readonly { readonly path: string; readonly title: string }[];
  readonly end?: FinishEnd;
}

/** How many of a run's last entries may hold its result. */
const lookedThrough = 50;

/** Starts tasks of the chat, and gives their session ids. */
export async function startTasks(
  work: Work,
  text: string,
  tasks: readonly Task[],
): Promise<readonly string[]> {
  const calls = tasks.map((task) => ({
    name: "start_task",
    arguments: { title: task.title, brief: task.brief },
    step: { kind: StepKind.START_TASK, subject: task.title },
  }));
  const callIds = await work.call(text, calls);
  const taskIds: string[] = [];
  for (const [index, task] of tasks.entries()) {
    const taskId = await work.once(async () => {
      await work.pause(600);
      return addTask(work, task, "").id;
    });
    await work.run(callIds[index]!, { ...calls[index]!, lastsMs: 0, result: { subagent_id: taskId } });
    taskIds.push(taskId);
  }
  return taskIds;
}

/** Waits until tasks have ended. */
export async function awaitTasks(work: Work, taskIds: readonly string[]): Promise<void> {
  const call = {
    name: "await_tasks",
    arguments: { subagent_ids: [...taskIds] },
    step: { kind: StepKind.AWAIT_TASKS },
  };
  const [callId] = await work.call("", [call]);
  const result = await work.once(() => work.waitFor("subagents", () => resultsOf(work, taskIds)));
  await work.run(callId!, { ...call, lastsMs: 0, result });
}

/** Has the work checked by somebody who hasn't seen it being made. */
export async function haveLook(work: Work, text: string, task: Task): Promise<void> {
  const call = {
    name: "have_a_look",
    arguments: { brief: task.brief },
    step: { kind: StepKind.LOOK, subject: task.title },
  };
  const [callId] = await work.call(text, [call]);
  const taskId = await work.once(() => addTask(work, task, "look").id);
  const result = await work.once(() => work.waitFor("subagents", () => resultsOf(work, [taskId])));
  await work.run(callId!, { ...call, lastsMs: 0, result });
}

/** Writes to a task that may be working. */
export async function messageTask(work: Work, text: string, taskId: string, message: string): Promise<void> {
  const call = {
    name: "message_task",
    arguments: { subagent_id: taskId, message },
    step: { kind: StepKind.MESSAGE_TASK },
  };
  const [callId = ""] = await work.call(text, [call]);
  await work.once(() => {
    const task = work.cloud.threads.find(taskId);
    if (task) writeInto(work.cloud, work.thread, task, message);
    if (task) work.hands.wake(task);
    return true;
  });
  await work.run(callId, { ...call, result: { status: "sent" } });
}

export async function stopTask(work: Work, text: string, taskId: string): Promise<void> {
  const call = {
    name: "stop_task",
    arguments: { subagent_id: taskId },
    step: { kind: StepKind.STOP_TASK },
  };
  const [callId = ""] = await work.call(text, [call]);
  await work.once(() => {
    const task = work.cloud.threads.find(taskId);
    if (task) work.hands.stop(task);
    return true;
  });
  await work.run(callId, { ...call, result: { status: "stopped" } });
}

/** Ends a task with what it made. */
export async function finish(
  work: Work,
  text: string,
  { summary, outputs = [], end = FinishEnd.DONE }: Result,
  more: JsonObject = {},
): Promise<void> {
  const result = { summary, outputs: outputs.map((one) => ({ ...one })), ...more };
  await work.act(text, [
    {
      name: "finish",
      arguments: result,
      shown: { case: "finish", value: { end } },
      lastsMs: 200,
      result,
    },
  ]);
}

function addTask({ cloud, thread, hands }: Work, { title, brief, job }: Task, agentConfig: string): Thread {
  const { spaceId, depth } = thread.view.session;
  const task = cloud.threads.add(
    { ...thread, job },
    {
      title,
      spaceId,
      agentConfig,
      parentSessionId: thread.id,
      depth: depth + 1,
    },
  );
  writeInto(cloud, thread, task, brief);
  hands.wake(task);
  return task;
}

function writeInto(cloud: Cloud, chat: Thread, task: Thread, text: string): void {
  const submission = create(SubmissionSchema, {
    id: randomUUID(),
    requestId: randomUUID(),
    text,
    author: `parent:${chat.id}`,
  });
  cloud.threads.update(task, { submissions: [...task.view.submissions, submission] });
}

/** What the tasks gave, once all of them have ended. */
function resultsOf({ cloud, thread }: Work, taskIds: readonly string[]): JsonObject | undefined {
  const tasks = taskIds.flatMap((id) => cloud.threads.find(id) ?? []);
  if (tasks.some((task) => task.view.session.turn?.state !== "terminal")) return undefined;
  const finished = tasks.map((task) => {
    const { turn } = task.view.session;
    const record = {
      result: resultOf(task, thread),
      status: turn?.outcome === "completed" ? "done" : (turn?.outcome ?? ""),
      turn_id: turn?.id ?? "",
      ended_at: turn?.finishedAt ? timestampDate(turn.finishedAt).toISOString() : "",
    };
    return [task.id, record];
  });
  return { finished: Object.fromEntries(finished), still_running: [], stopped: [] };
}

/** What a task made, once it has ended. */
export function madeIn({ cloud, thread }: Work, taskId: string): NonNullable<Result["outputs"]> {
  const task = cloud.threads.find(taskId);
  const result: Partial<Result> = task ? resultOf(task, thread) : {};
  return result.outputs ?? [];
}

/** What a task's last run ended with; the files that it showed, when it has only answered a message. */
export function resultOf(task: Thread, chat: Thread): JsonObject {
  const { turn } = task.view.session;
  if (turn?.outcome === "failed") return { failure_code: turn.failureCode };
  if (turn?.outcome === "aborted") return chat.view.session.turn?.aborting ? { abort_reason: "parent" } : {};
  const length = task.log.length();
  const results = task.log
    .between(length - lookedThrough, length)
    .flatMap(({ turnId, body }) =>
      body.case === "toolResult" && turnId === turn?.id ? [body.value.text] : [],
    );
  const text = results.findLast((one) => one.startsWith('{"summary"'));
  if (text) return JSON.parse(text) as JsonObject;
  const shown = turn?.presented ?? [];
  return shown.length > 0 ? { outputs: shown.map(({ path, title }) => ({ path, title })) } : {};
}
