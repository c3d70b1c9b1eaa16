import { createHash, randomUUID } from "node:crypto";
import { type JsonObject, type JsonValue, type MessageInitShape, toJson } from "@bufbuild/protobuf";
import { ValueSchema } from "@bufbuild/protobuf/wkt";
import {
  InputKind,
  StepKind,
  type StepSchema,
  type ToolCallSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import { stayWhileHeld } from "./held.ts";
import { notedOn } from "./noted.ts";
import { type Output, runProcess } from "./processes.ts";
import type { Offer, Thread } from "./thread.ts";
import { threadTopic } from "./threads.ts";

/** What the agent can do in a turn. Every piece of work is done once, also when the service restarts. */
export interface Work {
  readonly cloud: Cloud;
  readonly thread: Thread;
  readonly signal: AbortSignal;
  readonly hands: Hands;
  /** Writes a message, piece by piece. */
  readonly say: (text: string, manner?: Manner) => Promise<void>;
  /** Writes a message that ends with an offer, which a "yes" takes up. */
  readonly offer: (text: string, offered: Offer) => Promise<void>;
  /** Writes a message that calls tools, and gives the ids of the calls. */
  readonly call: (text: string, calls: readonly Call[]) => Promise<readonly string[]>;
  /** Runs a call that was written, and logs what it gives. */
  readonly run: (callId: string, call: Call) => Promise<void>;
  /** Writes a message that calls tools, then runs them one after another. */
  readonly act: (text: string, calls: readonly Call[]) => Promise<void>;
  /** Does something once and remembers what it gave, which must be plain JSON. */
  readonly once: <Result>(
    effect: (id: (name: string) => string) => Result | Promise<Result>,
  ) => Promise<Result>;
  /** Waits until `read` finds something, and tells the person what for. Use it within `once`. */
  readonly waitFor: <Result>(reason: string, read: () => Result | undefined) => Promise<Result>;
  /** Lets time pass, at the service's pace. */
  readonly pause: (milliseconds: number) => Promise<void>;
}

/** How a turn reaches the other threads that the agent works in. */
export interface Hands {
  /** Call when a thread may hold something to read. */
  readonly wake: (thread: Thread) => void;
  readonly stop: (thread: Thread) => void;
}

/** How a message is written, to try out what connections and models do at times. */
interface Manner {
  /** Leaves one piece out of the live stream. */
  readonly losesPiece?: boolean;
  /** Breaks off half-way and starts the message again. */
  readonly startsAgain?: boolean;
  /** Breaks the connection of everybody who reads along, half-way. */
  readonly interrupts?: boolean;
}

export interface Call {
  readonly name: string;
  readonly arguments?: JsonObject;
  readonly step?: Omit<MessageInitShape<typeof StepSchema>, "$typeName">;
  readonly shown?: MessageInitShape<typeof ToolCallSchema>["shown"];
  readonly lastsMs?: number;
  readonly result?: JsonValue;
  readonly failed?: boolean;
  /** What the call prints, when it runs a command. */
  readonly output?: Output;
}

/** Ends a turn as failed, with a code that the app has words for. */
export class TurnFailure extends Error {
  readonly code: string;
  constructor(code: string) {
    super(code);
    this.code = code;
  }
}

const pieceMs = 40;
/** Requests expire while nothing else happens. */
const lookAgainMs = 1_000;
/** Waits for these need the person. */
const attentionWaits = ["answer", "approval", "budget"];

export function workOn(cloud: Cloud, thread: Thread, signal: AbortSignal, hands: Hands): Work {
  const { threads } = cloud;
  const run = thread.run!;
  const turnId = thread.view.session.turn?.id ?? "";
  let place = 0;

  const pause: Work["pause"] = (milliseconds) => cloud.pause(milliseconds, signal);

  const once: Work["once"] = async (effect) => {
    const own = place;
    place += 1;
    const known = run.journal[own];
    if (known !== undefined) return known as Awaited<ReturnType<typeof effect>>;
    signal.throwIfAborted();
    readNew(cloud, thread);
    const result = await effect((name) => stableId(`${turnId}/${own}/${name}`));
    run.journal[own] = result;
    threads.changed(thread);
    return result;
  };

  /** Writes up to the end, or up to the next sentence when the person's message comes in between. */
  const write = (text: string, calls: readonly Call[], manner: Manner) =>
    once(async (id) => {
      const messageId = id("message");
      const callIds = calls.map((_, index) => id(`call ${index}`));
      const pieces = piecesOf(text);
      const half = Math.floor(pieces.length / 2);
      let attempt = randomUUID();
      let seq = 0n;
      let written = "";
      const emit = async (delta: Parameters<typeof threads.write>[1], isLost = false) => {
        seq += 1n;
        threads.write(thread, { messageId, attempt, seq, ...delta }, isLost);
        await pause(pieceMs);
      };
      const log = (end: "whole" | "cut" | "stopped") => {
        const toolCalls = end === "whole" ? calls.map((one, index) => toolCall(one, callIds[index]!)) : [];
        const value = { messageId, role: "agent", text: written, cut: end === "cut", toolCalls };
        threads.append(thread, { case: "message", value });
        return { length: written.length, callIds };
      };
      try {
        if (manner.startsAgain) {
          for (const piece of pieces.slice(0, half)) await emit({ kind: "text", text: piece });
          await pause(600);
          attempt = randomUUID();
          seq = 0n;
        }
        for (const [index, piece] of pieces.entries()) {
          if (cloud.heldAt.has(piece.trim())) await stayWhileHeld(cloud, piece.trim(), signal);
          written += piece;
          if (manner.interrupts && index === half) threads.interrupt(thread);
          await emit({ kind: "text", text: piece }, manner.losesPiece && index === half);
          const isSentence = /[.!?:]\s*$/.test(piece) && index < pieces.length - 1 && !isInCode(written);
          if (isSentence && hasNew(thread)) return log("cut");
        }
        for (const [index, call] of calls.entries())
          for (const input of inputPieces(call)) await emit({ ...input, callId: callIds[index]! });
      } catch (error) {
        // What the person has read already stays when they stop the agent.
        if (signal.reason === "stopped" && written.trim()) log("stopped");
        throw error;
      }
      return log("whole");
    });

  const call = async (text: string, calls: readonly Call[], manner: Manner = {}) => {
    let wrote = await write(text, calls, manner);
    for (let rest = text.slice(wrote.length); rest; rest = rest.slice(wrote.length))
      wrote = await write(rest, calls, {});
    return wrote.callIds;
  };

  const runCall: Work["run"] = async (callId, { result, failed, step, lastsMs = 1_200, output }) => {
    await once(async () => {
      threads.write(thread, { kind: "tool", callId, activity: "started" });
      await stayWhileHeld(cloud, step?.description ?? "", signal);
      const process = output && (await runProcess(work, callId, output));
      if (!process) await pause(lastsMs);
      const text = process
        ? process.output
        : typeof result === "string"
          ? result
          : JSON.stringify(result ?? {});
      threads.append(thread, { case: "toolResult", value: { callId, text, error: failed, process } });
      threads.write(thread, { kind: "tool", callId, activity: "ended" });
      return true;
    });
  };

  const work: Work = {
    cloud,
    thread,
    signal,
    hands,
    pause,
    once,
    say: async (text, manner) => {
      await call(text, [], manner);
    },
    offer: async (text, offered) => {
      await call(text, []);
      await once(() => {
        thread.offer = offered;
        return true;
      });
    },
    call: (text, calls) => call(text, calls),
    run: runCall,
    act: async (text, calls) => {
      const callIds = await call(text, calls);
      for (const [index, one] of calls.entries()) await runCall(callIds[index]!, one);
    },
    waitFor: async (reason, read) => {
      const tell = (state: string, waitingOn: string) => {
        const { turn } = thread.view.session;
        threads.updateSession(thread, {
          needsAttention: attentionWaits.includes(waitingOn),
          turn: turn && { ...turn, state, waitingOn },
        });
      };
      tell("waiting", reason);
      for (;;) {
        const seen = cloud.changes.count(threadTopic(thread));
        const found = read();
        if (found !== undefined) {
          tell("running", "");
          return found;
        }
        await cloud.changes.next(threadTopic(thread), seen, lookAgainMs, signal);
        signal.throwIfAborted();
      }
    },
  };
  return work;
}

/** Logs the messages that are to be read now. The agent answers them when it has finished what it does. */
export function readNew(cloud: Cloud, thread: Thread): void {
  const { submissions } = thread.view;
  const read = submissions.filter((one) => !one.queued);
  if (read.length === 0) return;
  for (const { requestId, author, text, attachments, annotations, ui, draft, value: sent } of read) {
    const role = author.startsWith("parent:") ? "parent" : "user";
    const value = { messageId: requestId, role, text, attachments, annotations, ui, draft };
    cloud.threads.append(thread, { case: "message", value });
    thread.run?.unanswered.push({
      text,
      attachments,
      notes: notedOn(annotations),
      job: role === "parent" ? thread.job : "",
      ...(sent && { value: toJson(ValueSchema, sent) }),
    });
  }
  cloud.threads.update(thread, { submissions: submissions.filter((one) => one.queued) });
}

/** Whether the person has written something that the agent is to read now. */
export function hasNew(thread: Thread): boolean {
  return thread.view.submissions.some((one) => !one.queued);
}

/** One or two words at a time, as models write. */
function piecesOf(text: string): readonly string[] {
  return text.match(/\s*\S+(?:[^\S\n]+\S{1,4}(?=\s))?(?:\s+$)?/g) ?? [];
}

function isInCode(text: string): boolean {
  return text.split("```").length % 2 === 0;
}

/** The arguments of calls that the app shows while they are written. */
function inputPieces(
  call: Call,
): readonly { readonly kind: string; readonly text: string; readonly inputKind: InputKind }[] {
  const isCommand = call.step?.kind === StepKind.COMMAND;
  if (call.shown?.case !== "question" && !isCommand) return [];
  const inputKind = isCommand ? InputKind.COMMAND : InputKind.QUESTION;
  const pieces = JSON.stringify(call.arguments ?? {}).match(/[^]{1,16}/g) ?? [];
  return pieces.map((text) => ({ kind: "input", text, inputKind }));
}

function toolCall(call: Call, id: string): MessageInitShape<typeof ToolCallSchema> {
  const { name, step } = call;
  // A run of generation steps is known by the call that it belongs to.
  const shown =
    call.shown?.case === "work" ? { case: "work" as const, value: { ...call.shown.value, id } } : call.shown;
  return { id, name, arguments: JSON.stringify(call.arguments ?? {}), step, shown };
}

/** The same name gives the same id, so that work done again after a restart isn't logged as new. */
function stableId(name: string): string {
  return createHash("sha256")
    .update(name)
    .digest("hex")
    .replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*$/, "$1-$2-$3-$4-$5");
}
