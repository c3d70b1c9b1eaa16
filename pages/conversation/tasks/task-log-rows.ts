import {
  type Entry,
  FinishEnd,
  type Message,
  StepKind,
  type ToolCall,
  type ToolResult,
  type Work,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { pushTo } from "~/pages/base/group-by.ts";
import { parseToolError, pickToolError, type ToolError } from "~/pages/threads/data/tool-errors.ts";
import { parseCallArguments } from "~/pages/threads/log/call-arguments.ts";
import type { TaskResults } from "~/pages/threads/log/look-verdict.ts";
import { questionPage } from "~/pages/threads/log/question-arguments.ts";
import { parseSubagentResults } from "~/pages/threads/log/subagent-results.ts";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import {
  keepTerminalProcessState,
  type ProcessResult,
  processResultOf,
} from "~/pages/threads/processes/process-result.ts";
import { processStepKinds } from "~/pages/threads/words/step-words.ts";
import { isStep, libraryKinds, stepOf, type TaskLogStep, withFailure } from "./task-log-steps.ts";

/** One thing that a task was told, said or did. */
export type TaskLogRow =
  | {
      readonly kind: "brief";
      readonly key: string;
      readonly message: Message;
      readonly first: boolean;
      readonly at: number;
    }
  | { readonly kind: "person"; readonly key: string; readonly entry: Entry; readonly message: Message }
  | { readonly kind: "agent"; readonly key: string; readonly message: Message }
  | { readonly kind: "look"; readonly key: string; readonly turnId: string }
  | { readonly kind: "work"; readonly key: string; readonly turnId: string; readonly work: Work }
  | { readonly kind: "steps"; readonly key: string; readonly steps: readonly TaskLogStep[] }
  /** A question that was asked in a page. */
  | {
      readonly kind: "page";
      readonly key: string;
      readonly turnId: string;
      readonly ui: string;
      readonly text: string;
    }
  /** The call with which the agent said what it had made. */
  | { readonly kind: "finish"; readonly key: string }
  | ({ readonly kind: "outcome"; readonly key: string } & TaskLogOutcome);

export interface TaskLogOutcome {
  readonly outcome: string;
  readonly failureCode: string;
  /** How the agent said that its work ended; empty when it didn't. */
  readonly finish: "" | "done" | "blocked" | "stopped" | "failed";
  /** The code of the step that tells why. */
  readonly stepCode: string;
  readonly at: number;
}

export interface TaskLogContents extends TaskResults {
  readonly rows: readonly TaskLogRow[];
  /** What calls answered. */
  readonly answers: ReadonlyMap<string, string>;
  /** By the id of the call that started the process. */
  readonly processes: ReadonlyMap<string, ProcessResult>;
  readonly failedLooks: ReadonlySet<string>;
  /** Processes that a later step waits for, which then tells how they are. */
  readonly awaited: ReadonlySet<string>;
}

/** Reads a task's whole log. `liveTurn` is the turn that goes on; empty for none. */
export function readTaskLog(entries: readonly Entry[], liveTurn: string): TaskLogContents {
  const reader = new TaskLogReader(liveTurn);
  for (const entry of entries) reader.read(entry);
  return reader.finish();
}

const taskKinds: ReadonlySet<StepKind> = new Set([StepKind.START_TASK, StepKind.LOOK, StepKind.AWAIT_TASKS]);

class TaskLogReader {
  readonly #liveTurn: string;
  readonly #rows: TaskLogRow[] = [];
  #steps: TaskLogStep[] = [];
  readonly #calls = new Map<string, ToolCall>();
  readonly #answers = new Map<string, string>();
  readonly #processes = new Map<string, ProcessResult>();
  readonly #errors = new Map<string, ToolError[]>();
  readonly #ends = new Map<string, FinishEnd>();
  readonly #endCodes = new Map<string, string>();
  readonly #works = new Map<string, Work>();
  readonly #results = new Map<string, Readonly<Record<string, unknown>>>();
  readonly #stopped = new Set<string>();
  readonly #failedLooks = new Set<string>();
  readonly #failures = new Map<string, string>();
  /** Steps that only wait for a command, by what they wait for. */
  readonly #waits = new Map<string, string>();
  #hasBrief = false;

  constructor(liveTurn: string) {
    this.#liveTurn = liveTurn;
  }

  read(entry: Entry): void {
    const { body, seq, turnId } = entry;
    const key = String(seq);
    switch (body.case) {
      case "message":
        this.#readMessage(entry, body.value);
        return;
      case "toolResult":
        this.#readResult(entry, body.value);
        return;
      case "subagentUpdate": {
        const { kind, subagentId, result } = body.value;
        if (kind === "finished") this.#results.set(subagentId, parseCallArguments({ arguments: result }));
        return;
      }
      case "work":
        this.#works.set(body.value.id, body.value);
        return;
      case "turnOutcome": {
        const { outcome, failureCode } = body.value;
        const code = this.#endCodes.get(turnId) ?? "";
        this.#add({
          kind: "outcome",
          key,
          outcome,
          failureCode,
          finish: finishNames[this.#ends.get(turnId) ?? FinishEnd.UNSPECIFIED] ?? "failed",
          stepCode: pickToolError(this.#errors.get(turnId) ?? [], code)?.code ?? "",
          at: timestampMs(entry.createdAt),
        });
        return;
      }
      case "summary":
      case undefined:
        return;
      default:
        body satisfies never;
    }
  }

  finish(): TaskLogContents {
    this.#closeSteps();
    const answers = this.#answers;
    const rows = this.#rows.flatMap((row): readonly TaskLogRow[] => {
      if (row.kind === "work") return [{ ...row, work: this.#works.get(row.key) ?? row.work }];
      if (row.kind !== "steps") return [row];
      const keys = new Set(row.steps.map(({ key }) => key));
      const steps = row.steps
        .filter(({ key }) => {
          const awaited = this.#waits.get(key);
          return awaited === undefined || (!answers.has(key) && !keys.has(awaited));
        })
        .map((step) => withFailure(step, this.#failures.get(step.key)));
      return steps.length ? [{ ...row, steps }] : [];
    });
    const shown = new Set(
      rows.flatMap((row) => (row.kind === "steps" ? row.steps.map(({ key }) => key) : [])),
    );
    return {
      rows,
      answers,
      processes: this.#processes,
      results: this.#results,
      stopped: this.#stopped,
      failedLooks: this.#failedLooks,
      awaited: new Set([...this.#waits].flatMap(([key, awaited]) => (shown.has(key) ? [awaited] : []))),
    };
  }

  #add(row: TaskLogRow): void {
    this.#closeSteps();
    this.#rows.push(row);
  }

  #closeSteps(): void {
    const [first] = this.#steps;
    if (first) this.#rows.push({ kind: "steps", key: first.key, steps: this.#steps });
    this.#steps = [];
  }

  #readMessage(entry: Entry, message: Message): void {
    const { seq, turnId, createdAt } = entry;
    const key = String(seq);
    switch (message.role) {
      case "parent":
        this.#add({ kind: "brief", key, message, first: !this.#hasBrief, at: timestampMs(createdAt) });
        this.#hasBrief = true;
        return;
      case "user":
        this.#add({ kind: "person", key, entry, message });
        return;
      default:
        if (message.text.trim()) this.#add({ kind: "agent", key, message });
        for (const call of message.toolCalls) this.#readCall(call, turnId);
    }
  }

  #readCall(call: ToolCall, turnId: string): void {
    const { id, step, shown } = call;
    this.#calls.set(id, call);
    switch (shown.case) {
      case "finish":
        this.#ends.set(turnId, shown.value.end);
        this.#endCodes.set(turnId, shown.value.failure?.code ?? "");
        this.#add({ kind: "finish", key: id });
        return;
      case "question": {
        const asked = parseCallArguments(call);
        const { question } = asked;
        const ui = questionPage(asked);
        if (ui && typeof question === "string")
          this.#add({ kind: "page", key: id, turnId, ui, text: question });
        return;
      }
      case "hidden":
        return;
      case "work":
        this.#add({ kind: "work", key: id, turnId, work: shown.value });
        return;
      default:
    }
    if (step?.follows) this.#readFollower(call, step.follows, turnId);
    else if (step?.kind === StepKind.LOOK) this.#add({ kind: "look", key: id, turnId });
    else if (isStep(call)) this.#steps.push(stepOf(call));
  }

  /** Only a wait that goes on has something to tell: how the command is that it waits for. */
  #readFollower({ id, step }: ToolCall, followed: string, turnId: string): void {
    const command = this.#calls.get(followed);
    if (step?.kind !== StepKind.AWAIT_COMMAND || turnId !== this.#liveTurn) return;
    if (!command || command.shown.case === "work") return;
    this.#waits.set(id, followed);
    this.#steps.push({ ...stepOf(command), key: id });
  }

  #readResult({ seq, turnId }: Entry, result: ToolResult): void {
    const { callId, text, error } = result;
    const call = this.#calls.get(callId);
    const kind = call?.step?.kind ?? StepKind.UNSPECIFIED;
    const failure = error ? parseToolError(text) : undefined;
    this.#answers.set(callId, text);
    if (failure) pushTo(this.#errors, turnId, failure);
    if (call?.shown.case === "work") return;
    if (taskKinds.has(kind) && !failure) {
      this.#readTasks(text);
      return;
    }
    if (kind === StepKind.LOOK) {
      this.#failedLooks.add(callId);
      return;
    }
    const [id, process] = processResultOf(result) ?? [];
    if (id !== undefined && process) {
      this.#processes.set(id, keepTerminalProcessState(this.#processes.get(id), process));
      return;
    }
    if (processStepKinds.has(kind)) {
      this.#processes.set(callId, processWithoutRecord(text, failure));
      return;
    }
    if (!failure || failure.unavailable || libraryKinds.has(kind) || call?.step?.follows) return;
    this.#failures.set(callId, text);
    if (call && isStep(call)) return;
    const key = String(seq);
    this.#steps.push({ key, label: "", doing: "", shown: { as: "failure", text } });
  }

  #readTasks(text: string): void {
    const { finished, stopped } = parseSubagentResults(text);
    for (const [taskId, { result }] of finished) this.#results.set(taskId, result);
    for (const taskId of stopped) this.#stopped.add(taskId);
  }
}

const finishNames: Readonly<Partial<Record<FinishEnd, TaskLogOutcome["finish"]>>> = {
  [FinishEnd.UNSPECIFIED]: "",
  [FinishEnd.DONE]: "done",
  [FinishEnd.BLOCKED]: "blocked",
  [FinishEnd.STOPPED]: "stopped",
};

/** A process that never started leaves no record, only its answer. */
function processWithoutRecord(text: string, failure: ToolError | undefined): ProcessResult {
  const nothing = { exitCode: 0, omittedBytes: 0, logPath: "" };
  if (!failure) return { ...nothing, state: "completed", output: text };
  const { code, unavailable, message } = failure;
  return {
    ...nothing,
    state: unavailable ? "cancelled" : "rejected",
    output: code || unavailable ? "" : message,
    refusal: code,
  };
}
