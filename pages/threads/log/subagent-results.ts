import { isRecord, parseRecord, textOf, textsOf } from "~/pages/base/records.ts";

/** How a task ended, as the agent was told. */
interface FinishedTask {
  /** The task's own result. */
  readonly result: Readonly<Record<string, unknown>>;
  /** Milliseconds since the epoch; 0 when unknown. */
  readonly endedAt: number;
  readonly status: string;
  readonly turnId: string;
}

interface SubagentResults {
  /** By task. */
  readonly finished: ReadonlyMap<string, FinishedTask>;
  readonly running: readonly string[];
  readonly stopped: readonly string[];
  /** Named in a text that was cut before it told more. */
  readonly unread: readonly string[];
}

const nothing: SubagentResults = { finished: new Map(), running: [], stopped: [], unread: [] };
const taskId = /^[\da-f-]{36}$/;

/** Reads what the agent got when it waited for tasks; any other text tells of none. */
export function parseSubagentResults(text: string): SubagentResults {
  const json = /<untrusted-data>\n([\s\S]*?)\n<\/untrusted-data>/.exec(text)?.[1] ?? text;
  if (!json.startsWith('{"finished"')) return nothing;
  const told = parseRecord(json);
  if (!told) {
    const cut = [...json.matchAll(/"([\da-f-]{36})":\{"status"/g)];
    return { ...nothing, unread: cut.map(([, id]) => id!) };
  }
  const finished = isRecord(told["finished"]) ? Object.entries(told["finished"]) : [];
  return {
    finished: new Map(
      finished.flatMap(([id, task]) => (taskId.test(id) && isRecord(task) ? [[id, readTask(task)]] : [])),
    ),
    running: taskIds(told["still_running"]),
    stopped: taskIds(told["stopped"]),
    unread: [],
  };
}

/** The task that a call started, as its answer names it. */
export function startedTaskId(text: string): string | undefined {
  return /"subagent_id"\s*:\s*"([\da-f-]{36})"/.exec(text)?.[1];
}

function readTask({ result, ended_at, status, turn_id }: Readonly<Record<string, unknown>>): FinishedTask {
  return {
    result: isRecord(result) ? result : {},
    endedAt: (typeof ended_at === "string" && Date.parse(ended_at)) || 0,
    status: textOf(status),
    turnId: textOf(turn_id),
  };
}

function taskIds(value: unknown): readonly string[] {
  return textsOf(value).filter((id) => taskId.test(id));
}
