/*
 * Turns a task's turn, or the end of its run, into a state and short words for people. A live turn
 * is judged in order of urgency, while an ended one is first made into a run end and worded by the
 * same function that words results. Failure codes pick more exact words from two tables, one for
 * full phrases and one for card corners.
 */
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { type RunEnd, runEndOf } from "~/pages/threads/log/task-result.ts";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";

/** How a task stands, and the words for it. Without words, what it does right now tells more. */
interface TaskStanding {
  readonly state: TaskState;
  readonly words: string;
}

/**
 * The order of the checks decides. An ended turn is never shown as stopping, and a stop under way
 * hides a question that is still open.
 */
export function taskStateWords({
  turn,
  needsAttention,
}: Pick<Session, "turn" | "needsAttention">): TaskStanding {
  if (!turn) return { state: "queued", words: "Getting started" };
  if (turn.state === "terminal") return taskEndWords(runEndOf(undefined, turn));
  if (turn.aborting) return { state: "working", words: "Stopping the task" };
  if (needsAttention) return { state: "needs", words: "Waiting for your answer" };
  // A reason that the table lacks, such as approval, falls through to working without words.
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

/**
 * A code in the table makes even a failed run blocked: failed with gpu_funds gives blocked and
 * “Needs more credits”, while failed with an unlisted code stays failed.
 */
export function taskEndWords({ state, code }: RunEnd): TaskStanding {
  switch (state) {
    case "done":
      return { state, words: "Finished the task" };
    case "stopped":
      return { state, words: "Stopped before finishing" };
    case "blocked":
    case "failed": {
      const words = blocks.get(code);
      if (words) return { state: "blocked", words };
      return { state, words: state === "blocked" ? "Couldn’t get any further" : "Couldn’t finish the task" };
    }
    default:
      // Stops compiling once a run end gains a state that has no case above.
      return state satisfies never;
  }
}

const blocks: ReadonlyMap<string, string> = new Map([
  ["no_computer", "No computer can run it"],
  ["computer_unavailable", "Couldn’t get a computer"],
  ["drive_off", "Your Mac’s drive isn’t on"],
  ["gpu_funds", "Needs more credits"],
  ["cloud_computer_limit", "No computer was free"],
  ["no_gpu", "No computer was free"],
]);

/** What a result card says in its corner. */
export function taskCornerWords({ state, code, isBroken }: RunEnd): string {
  if (state === "done") return "Done";
  if (state === "stopped") return "Stopped";
  // For a broken run only no_computer still picks its own words. A broken, blocked run with no_gpu
  // says “Blocked”, an unbroken one “No computer free”.
  const known = isBroken && code !== "no_computer" ? undefined : corners.get(code);
  return known ?? (state === "blocked" ? "Blocked" : "Couldn’t finish");
}

/**
 * A code without an entry, such as drive_off, leaves the corner to the run's state.
 */
const corners: ReadonlyMap<string, string> = new Map([
  ["no_computer", "Needs your Mac"],
  ["computer_unavailable", "Needs a computer"],
  ["cloud_computer_limit", "No computer free"],
  ["no_gpu", "No computer free"],
  ["gpu_funds", "Needs credits"],
]);
