import { createHash, randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import { type JsonObject, type JsonValue, type MessageInitShape } from "@bufbuild/protobuf";
import {
  InputKind,
  StepKind,
  type StepSchema,
  type ToolCallSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import type { Reading, Thread } from "./threads.ts";

/** What the agent can do in a turn. Every piece of work is done once, also when the service restarts. */
export type Work = {
  readonly cloud: Cloud;
  readonly thread: Thread;
  readonly signal: AbortSignal;
  /** Writes a message, piece by piece. */
  readonly say: (text: string, manner?: Manner) => Promise<void>;
  /** Writes a message that calls tools, then runs them one after another. */
  readonly act: (text: string, calls: readonly Call[]) => Promise<void>;
  /** Does something once and remembers what it gave. */
  readonly once: <Result extends JsonValue>(
    effect: (id: (name: string) => string) => Promise<Result>,
  ) => Promise<Result>;
  /** Lets time pass, at the service's pace. */
  readonly pause: (milliseconds: number) => Promise<void>;
};

/** How a message is written, to try out what connections and models do at times. */
export type Manner = {
  /** Leaves one piece out of the live stream. */
  readonly losesPiece?: boolean;
  /** Breaks off half-way and starts the message again. */
  readonly startsAgain?: boolean;
  /** Does something half-way. */
  readonly halfway?: () => void;
};

export type Call = {
  readonly name: string;
  readonly arguments?: JsonObject;
  readonly step?: Omit<MessageInitShape<typeof StepSchema>, "$typeName">;
  readonly shown?: MessageInitShape<typeof ToolCallSchema>["shown"];
  readonly lastsMs?: number;
  readonly result?: JsonValue;
  readonly failed?: boolean;
};

/** Ends a turn as failed, with a code that the app has words for. */
export class TurnFailure extends Error {
  readonly code: string;
  constructor(code: string) {
    super(code);
    this.code = code;
  }
}

const pieceMs = 55;

export function workOn(cloud: Cloud, thread: Thread, signal: AbortSignal): Work {
  const { threads } = cloud;
  const run = thread.run!;
  const turnId = thread.view.session.turn?.id ?? "";
  let done = 0;

  const pause = (milliseconds: number) => wait(milliseconds * cloud.pace, undefined, { signal });

  const once: Work["once"] = async (effect) => {
    const place = done;
    done += 1;
    const known = run.journal[place];
    if (known !== undefined) return known as never;
    readNew(cloud, thread);
    const result = await effect((name) => stableId(`${turnId}/${place}/${name}`));
    run.journal[place] = result;
    threads.changed(thread);
    return result;
  };

  /** Writes up to the end, or up to the next sentence when the person's message comes in between. */
  const write = (text: string, calls: readonly Call[], manner: Manner) =>
    once(async (id) => {
      const messageId = id("message");
      const pieces = text.match(/\s*\S+(?:\s+\S+)?\s*$|\s*\S+/g) ?? [];
      let attempt = randomUUID();
      let seq = 0n;
      let written = "";
      const emit = async (delta: Parameters<typeof threads.write>[1], isLost = false) => {
        seq += 1n;
        threads.write(thread, { messageId, attempt, seq, ...delta }, isLost);
        await pause(pieceMs);
      };
      const log = (isCut: boolean) =>
        threads.append(thread, {
          case: "message",
          value: {
            messageId,
            role: "agent",
            text: written,
            cut: isCut,
            toolCalls: isCut ? [] : calls.map((call, index) => toolCall(call, id(`call ${index}`))),
          },
        });
      try {
        if (manner.startsAgain) {
          for (const piece of pieces.slice(0, pieces.length / 2)) await emit({ kind: "text", text: piece });
          await pause(600);
          attempt = randomUUID();
          seq = 0n;
        }
        for (const [index, piece] of pieces.entries()) {
          const isHalfway = index === Math.floor(pieces.length / 2);
          written += piece;
          if (isHalfway) manner.halfway?.();
          await emit({ kind: "text", text: piece }, isHalfway && manner.losesPiece);
          const isSentenceEnd = /[.!?:]\s*$/.test(piece) && index < pieces.length - 1;
          if (isSentenceEnd && !isInCode(written) && hasNew(thread)) {
            log(true);
            return written.length;
          }
        }
        for (const [index, call] of calls.entries()) await writeInput(call, id(`call ${index}`), emit);
      } catch (error) {
        // What the person has read already stays, when they stop the agent.
        if (signal.aborted && signal.reason === "stopped" && written.trim()) log(false);
        throw error;
      }
      log(false);
      return text.length;
    });

  const say = async (text: string, manner: Manner = {}, calls: readonly Call[] = []) => {
    let rest = text.slice(await write(text, calls, manner));
    while (rest) rest = rest.slice(await write(rest, calls, {}));
  };

  return {
    cloud,
    thread,
    signal,
    once,
    pause,
    say: (text, manner) => say(text, manner),
    act: async (text, calls) => {
      await say(text, {}, calls);
      const message = done - 1;
      for (const [index, call] of calls.entries())
        await once(async () => {
          const callId = stableId(`${turnId}/${message}/call ${index}`);
          threads.write(thread, { kind: "tool", callId, activity: "started" });
          await pause(call.lastsMs ?? 1_200);
          threads.append(thread, {
            case: "toolResult",
            value: { callId, text: JSON.stringify(call.result ?? {}), error: call.failed },
          });
          threads.write(thread, { kind: "tool", callId, activity: "ended" });
          return true;
        });
    },
  };
}

/** Logs the messages that are to be read now. The agent answers them when it has finished what it does. */
export function readNew(cloud: Cloud, thread: Thread): void {
  const { submissions } = thread.view;
  const read = submissions.filter((one) => !one.queued);
  if (read.length === 0) return;
  for (const one of read) {
    cloud.threads.append(thread, {
      case: "message",
      value: {
        messageId: one.requestId,
        role: one.author.startsWith("parent:") ? "parent" : "user",
        text: one.text,
        attachments: one.attachments,
        annotations: one.annotations,
        ui: one.ui,
        draft: one.draft,
      },
    });
    thread.run?.unanswered.push({ text: one.text, script: "" } satisfies Reading);
  }
  cloud.threads.update(thread, { submissions: submissions.filter((one) => one.queued) });
}

function hasNew(thread: Thread): boolean {
  return thread.view.submissions.some((one) => !one.queued);
}

function isInCode(text: string): boolean {
  return text.split("```").length % 2 === 0;
}

async function writeInput(
  call: Call,
  callId: string,
  emit: (delta: { kind: string; text: string; callId: string; inputKind: InputKind }) => Promise<void>,
): Promise<void> {
  const inputKind =
    call.shown?.case === "question"
      ? InputKind.QUESTION
      : call.step?.kind === StepKind.COMMAND
        ? InputKind.COMMAND
        : undefined;
  if (!inputKind) return;
  for (const text of JSON.stringify(call.arguments ?? {}).match(/[^]{1,24}/g) ?? [])
    await emit({ kind: "input", text, callId, inputKind });
}

function toolCall(call: Call, id: string): MessageInitShape<typeof ToolCallSchema> {
  return {
    id,
    name: call.name,
    arguments: JSON.stringify(call.arguments ?? {}),
    step: call.step,
    shown: call.shown,
  };
}

/** The same name gives the same id, so that work done again after a restart isn't logged as new. */
function stableId(name: string): string {
  return createHash("sha256")
    .update(name)
    .digest("hex")
    .replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*$/, "$1-$2-$3-$4-$5");
}
