/*
 * Runs the agent's turns, one per thread at a time. A wake starts takeTurn for a thread that has
 * work or a turn left unfinished; takeTurn begins or resumes the turn, answers unanswered messages
 * one by one with a script, and hands the outcome to end. When it settles, the thread is woken
 * again, so work that came in meanwhile starts a new turn. The running map ties a thread to its
 * abort signal, whose reason tells a stop by a person from a shutdown.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { type Turn, TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import { withdrawAsks } from "./asks.ts";
import { tellPeople } from "./news.ts";
import { meantBy, scriptFor } from "./scripts/table.ts";
import { creditsLeft, pay, thinking } from "./spending.ts";
import { resultOf } from "./tasks.ts";
import type { Thread } from "./thread.ts";
import { type Hands, readNew, TurnFailure, workOn } from "./work.ts";

/** Answers what people write, one turn per thread at a time. */
export type Agent = Hands & {
  /** Ends without a word; the next start goes on with the turns that were running. */
  readonly close: () => Promise<void>;
};

const stopMs = 250;
const creditsPerAnswer = 2;

export function startAgent(cloud: Cloud): Agent {
  // Holds a thread from the start of takeTurn until it settles; its presence here is what keeps a
  // second turn from starting.
  const running = new Map<Thread, { readonly stopper: AbortController; readonly ended: Promise<void> }>();
  let isClosing = false;
  const wake = (thread: Thread) => {
    const { turn } = thread.view.session;
    // A busy turn without an entry in the map was left by an earlier start and is taken up again.
    if (isClosing || running.has(thread) || !(isBusy(turn) || hasWork(thread))) return;
    const stopper = new AbortController();
    const ended = takeTurn(cloud, thread, stopper.signal, { wake, stop }).finally(() => {
      // The entry must go before the wake, which would otherwise find the thread still running and
      // do nothing.
      running.delete(thread);
      wake(thread);
    });
    running.set(thread, { stopper, ended });
  };
  const stop = (thread: Thread) => {
    if (!isBusy(thread.view.session.turn)) return;
    // The mark outlasts the wait below: if the service closes before the abort, the next takeTurn
    // sees it and ends the turn as aborted.
    cloud.threads.updateTurn(thread, { aborting: true });
    // Tasks end first, so that the chat can tell who stopped them.
    for (const task of cloud.threads.tasksOf(thread)) stop(task);
    // Taken before the pause, so the abort hits this turn and not one that begins in the meantime.
    const stopper = running.get(thread)?.stopper;
    void cloud.pause(stopMs).then(() => stopper?.abort("stopped"));
  };
  // Turns that were running when the service ended go on.
  for (const thread of cloud.threads.all()) wake(thread);
  return {
    wake,
    stop,
    close: async () => {
      // Set before the aborts, because each ended turn wakes its thread once more.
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
  // After a failed turn, two queued messages give false; once one of them is no longer queued, the
  // result is true.
  const isStuck = view.session.turn?.outcome === "failed";
  return view.submissions.some((one) => !one.queued || !isStuck);
}

async function takeTurn(cloud: Cloud, thread: Thread, signal: AbortSignal, hands: Hands): Promise<void> {
  const { threads } = cloud;
  if (!isBusy(thread.view.session.turn)) begin(cloud, thread);
  // A resumed turn keeps the run it had, with its unanswered messages; a new one starts empty.
  thread.run ??= { journal: [], unanswered: [] };
  // The service ended while it was stopping this turn.
  if (thread.view.session.turn?.aborting) {
    end(cloud, thread, "aborted");
    return;
  }
  const work = workOn(cloud, thread, signal, hands);
  try {
    await work.pause(250);
    readNew(cloud, thread);
    threads.updateTurn(thread, { state: "running", waitingOn: "" });
    await work.pause(500);
    // Read once, before the loop. A balance of zero already fails the turn, and queued messages
    // then wait as hasWork says.
    if (creditsLeft(cloud, thread) <= 0) throw new TurnFailure("insufficient_funds");
    for (;;) {
      // The offer is read before it is cleared, so it counts for the one message that follows it.
      // With nothing left to answer this gives null, which ends the loop.
      const next = await work.once(() => {
        const read = thread.run?.unanswered.shift();
        const offered = thread.offer;
        if (read) thread.offer = undefined;
        return read ? meantBy(read, offered) : null;
      });
      if (!next) break;
      await scriptFor(next)(work, next);
      // Comes after the script, so an answer whose script throws doesn't cost these credits.
      await work.once(() => {
        pay(cloud, thread, thinking, creditsPerAnswer);
        return true;
      });
    }
    end(cloud, thread, "completed");
  } catch (error) {
    // Must come before the check of signal.aborted, which is true for a shutdown too. Returning
    // without end leaves the turn busy, and so it can go on later.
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
  // With two queued messages, the first is released and the second stays queued. If one is already
  // to be read now, the list stays as it is.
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
  const { threads } = cloud;
  // Open asks are closed first, so their results stand in the log before the outcome of the turn.
  withdrawAsks(cloud, thread);
  threads.append(thread, { case: "turnOutcome", value: { outcome, failureCode } });
  thread.run = undefined;
  const finishedAt = timestampFromMs(cloud.now());
  threads.updateSession(thread, { needsAttention: false });
  threads.updateTurn(thread, {
    state: "terminal",
    waitingOn: "",
    aborting: false,
    outcome,
    failureCode,
    finishedAt,
    // They can be had only while the turn goes on.
    previews: [],
  });
  const { title, parentSessionId, turn } = thread.view.session;
  // A task reports to its chat however it ended, with "completed" told as "done". A thread without
  // a parent chat tells people only of a completed turn.
  const chat = threads.find(parentSessionId);
  if (chat)
    threads.append(chat, {
      case: "subagentUpdate",
      value: {
        kind: "finished",
        subagentId: thread.id,
        title,
        turnId: turn?.id,
        result: JSON.stringify(resultOf(thread, chat)),
        status: outcome === "completed" ? "done" : outcome,
        endedAt: finishedAt,
      },
    });
  else if (outcome === "completed")
    tellPeople(cloud, thread, { kind: "agent_reply", body: lastText(thread) });
}

function lastText(thread: Thread): string {
  // Looks at the last ten entries at most: a log of 25 is read from 15 to 25. Blank texts are
  // passed over, and without a fitting one the result is empty.
  const length = thread.log.length();
  const texts = thread.log
    .between(length - 10, length)
    .flatMap(({ body }) => (body.case === "message" && body.value.role === "agent" ? [body.value.text] : []));
  return texts.findLast((text) => text.trim()) ?? "";
}
