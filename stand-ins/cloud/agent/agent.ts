import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { type Turn, TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import { scriptFor } from "./scripts.ts";
import type { Thread } from "./threads.ts";
import { readNew, TurnFailure, workOn } from "./work.ts";

/** Answers what people write, one turn per thread at a time. */
export type Agent = {
  /** Call when a thread may hold something to read. */
  readonly wake: (thread: Thread) => void;
  readonly stop: (thread: Thread) => void;
  /** Ends without a word; the next start goes on with the turns that were running. */
  readonly close: () => Promise<void>;
};

export function startAgent(cloud: Cloud): Agent {
  const running = new Map<Thread, { readonly stopper: AbortController; readonly ended: Promise<void> }>();
  let isClosing = false;
  const wake = (thread: Thread) => {
    const { turn } = thread.view.session;
    if (isClosing || running.has(thread) || !(isBusy(turn) || hasWork(thread))) return;
    const stopper = new AbortController();
    const ended = takeTurn(cloud, thread, stopper.signal).finally(() => {
      running.delete(thread);
      wake(thread);
    });
    running.set(thread, { stopper, ended });
  };
  for (const thread of cloud.threads.all()) wake(thread);
  return {
    wake,
    stop: (thread) => {
      if (!isBusy(thread.view.session.turn)) return;
      cloud.threads.updateTurn(thread, { aborting: true });
      const stopper = running.get(thread)?.stopper;
      setTimeout(() => stopper?.abort("stopped"), 250 * cloud.pace);
    },
    close: async () => {
      isClosing = true;
      for (const { stopper } of running.values()) stopper.abort("closing");
      await Promise.all([...running.values()].map((one) => one.ended));
    },
  };
}

export function isBusy(turn: Turn | undefined): boolean {
  return turn !== undefined && turn.state !== "terminal";
}

/** After a failure, queued messages wait until the person sends one of them. */
function hasWork({ view }: Thread): boolean {
  const isStuck = view.session.turn?.outcome === "failed";
  return view.submissions.some((one) => !one.queued || !isStuck);
}

async function takeTurn(cloud: Cloud, thread: Thread, signal: AbortSignal): Promise<void> {
  const { threads } = cloud;
  if (!isBusy(thread.view.session.turn)) begin(cloud, thread);
  thread.run ??= { journal: [], unanswered: [] };
  const work = workOn(cloud, thread, signal);
  try {
    await work.pause(250);
    readNew(cloud, thread);
    threads.updateTurn(thread, { state: "running", waitingOn: "" });
    await work.pause(500);
    for (;;) {
      const next = await work.once(async () => thread.run?.unanswered.shift() ?? null);
      if (!next) break;
      await scriptFor(next)(work, next.text);
    }
    end(cloud, thread, "completed");
  } catch (error) {
    if (signal.reason === "closing") return;
    if (signal.aborted) end(cloud, thread, "aborted");
    else if (error instanceof TurnFailure) end(cloud, thread, "failed", error.code);
    else {
      console.error("The agent broke down", error);
      end(cloud, thread, "failed", "model_failed");
    }
  }
}

/** Takes the messages that are to be read now, or else the first of the queue. */
function begin(cloud: Cloud, thread: Thread): void {
  const { submissions } = thread.view;
  if (submissions.every((one) => one.queued))
    cloud.threads.update(thread, {
      submissions: submissions.map((one, index) => (index === 0 ? { ...one, queued: false } : one)),
    });
  cloud.threads.updateSession(thread, {
    turn: create(TurnSchema, {
      id: randomUUID(),
      state: "queued",
      createdAt: timestampFromMs(cloud.now()),
    }),
  });
}

function end(cloud: Cloud, thread: Thread, outcome: string, failureCode = ""): void {
  cloud.threads.append(thread, { case: "turnOutcome", value: { outcome, failureCode } });
  thread.run = undefined;
  cloud.threads.updateTurn(thread, {
    state: "terminal",
    waitingOn: "",
    aborting: false,
    outcome,
    failureCode,
    finishedAt: timestampFromMs(cloud.now()),
  });
}
