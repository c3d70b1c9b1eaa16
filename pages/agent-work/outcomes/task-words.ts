import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";
import type { TaskFinish } from "~/pages/conversation/live/log/task-result.ts";

/** How a task stands, and the words for it. Without words, what it does right now tells more. */
interface TaskStanding {
  readonly state: TaskState;
  readonly words: string;
}

type Finish = Pick<TaskFinish, "status" | "failure">;

export function taskStateWords(
  { turn, needsAttention }: Pick<Session, "turn" | "needsAttention">,
  finish?: Finish,
): TaskStanding {
  if (!turn) return { state: "queued", words: "Getting started" };
  if (turn.state === "terminal") return taskOutcomeWords(turn.outcome, finish, turn.failureCode);
  if (turn.aborting) return { state: "working", words: "Stopping the task" };
  if (needsAttention) return { state: "needs", words: "Waiting for your answer" };
  const waiting = turn.state === "waiting" ? waits[turn.waitingOn] : undefined;
  if (waiting) return waiting;
  return turn.state === "queued"
    ? { state: "queued", words: "Getting started" }
    : { state: "working", words: "" };
}

const waits: Readonly<Partial<Record<string, TaskStanding>>> = {
  computer: { state: "queued", words: "Waiting for a computer" },
  capacity: { state: "queued", words: "All computers are busy" },
  retry: { state: "working", words: "Trying again in a moment" },
  subagents: { state: "working", words: "Waiting on its own tasks" },
  queued: { state: "queued", words: "Getting started" },
};

/** How a run ended. */
export function taskOutcomeWords(outcome: string, finish?: Finish, failureCode = ""): TaskStanding {
  const blocked = blocks.get(failureCode || finish?.failure?.code || "");
  if (blocked) return { state: "blocked", words: blocked };
  if (finish?.status === "blocked") return { state: "blocked", words: "Couldn’t get any further" };
  if (finish?.status === "failed") return { state: "failed", words: "Couldn’t finish the task" };
  if (outcome === "aborted") return { state: "stopped", words: "Stopped before finishing" };
  if (outcome === "completed" || (!outcome && finish)) return { state: "done", words: "Finished the task" };
  return { state: "failed", words: "Couldn’t finish the task" };
}

const blocks: ReadonlyMap<string, string> = new Map([
  ["no_computer", "No computer can run it"],
  ["computer_unavailable", "Couldn’t get a computer"],
  ["drive_off", "Your Mac’s drive isn’t on"],
  ["gpu_funds", "Needs more credits"],
  ["cloud_computer_limit", "No computer was free"],
  ["no_gpu", "No computer was free"],
]);

/** What a result card says in its corner; `key` is a code of `taskOutcomeCode` or an outcome. */
export function taskCornerWords(key: string): string {
  return corners.get(key) ?? "Couldn’t finish";
}

const corners: ReadonlyMap<string, string> = new Map([
  ["done", "Done"],
  ["aborted", "Stopped"],
  ["blocked", "Blocked"],
  ["no_computer", "Needs your Mac"],
  ["computer_unavailable", "Needs a computer"],
  ["cloud_computer_limit", "No computer free"],
  ["no_gpu", "No computer free"],
  ["gpu_funds", "Needs credits"],
]);

const computerCodes: ReadonlySet<string> = new Set([
  "no_computer",
  "cloud_computer_limit",
  "no_gpu",
  "gpu_funds",
  "computer_unavailable",
]);

export function taskOutcomeCode({ status, failure }: Finish): string {
  const isShort = status === "blocked" || status === "failed";
  if (isShort && failure && computerCodes.has(failure.code)) return failure.code;
  return status === "ended" ? "done" : status || "done";
}
