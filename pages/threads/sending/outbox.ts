import { fromJson, type JsonValue, toJson } from "@bufbuild/protobuf";
import {
  type Entry,
  type FileAnnotations,
  FileAnnotationsSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isRecord } from "~/pages/base/records.ts";
import { readDraft, setDraft } from "../data/drafts.ts";
import type { KeptNotes } from "./attached-files.ts";
import type { UnsentPage } from "./requests.ts";
import type { MessageOnItsWay } from "./unlogged-messages.ts";

/**
 * What became of a message so far: it is on its way, the service has taken it, a view showed it waiting there, or it
 * failed and is back in the composer.
 */
type SentState = "sending" | "taken" | "held" | "failed";

/** A message that the thread hasn't shown in its log. Sent again, it is the same message to the service. */
export interface SentMessage extends MessageOnItsWay {
  /** What the composer held, without its quotes; empty for a reply that the agent had suggested. */
  readonly typed: string;
  readonly quotes: readonly string[];
  readonly notes: KeptNotes;
  /** The task that it answers; empty for the chat. */
  readonly taskId: string;
  /** The chat's last entry before it was first sent, as far as that was known. */
  readonly after?: number | undefined;
  /** What it took along of an agent page. The service ignores a repeat, so that can't take anything else along. */
  readonly page?: UnsentPage | undefined;
  readonly state: SentState;
}

/** Whatever is sent from now on comes after it in the log. */
export function lastSeq(entries: readonly Entry[]): number | undefined {
  const last = entries.at(-1);
  return last && Number(last.seq);
}

const sentSuffix = ".sent";

/** Under which a chat's sent messages are kept, beside what is being written there. */
export function outboxKey(draftKey: string): string {
  return draftKey + sentSuffix;
}

export function readOutbox(draftKey: string): readonly SentMessage[] {
  return parseOutbox(readDraft(outboxKey(draftKey)));
}

export function changeOutbox(
  draftKey: string,
  change: (all: readonly SentMessage[]) => readonly SentMessage[],
): void {
  const before = readOutbox(draftKey);
  const after = change(before);
  if (after !== before)
    setDraft(outboxKey(draftKey), after.length ? JSON.stringify(after.map(toStored)) : "");
}

/** A message that is damaged is left out: it must neither keep the chat from opening, nor take the others along. */
export function parseOutbox(text: string): readonly SentMessage[] {
  if (!text) return [];
  try {
    const list: unknown = JSON.parse(text);
    return Array.isArray(list) ? list.filter(isRecord).flatMap(fromStored) : [];
  } catch {
    return [];
  }
}

function toStored(message: SentMessage): unknown {
  return { ...message, annotations: message.annotations.map((one) => toJson(FileAnnotationsSchema, one)) };
}

function fromStored(stored: Readonly<Record<string, unknown>>): readonly SentMessage[] {
  const { requestId, text, typed, taskId, state, attachments, annotations, quotes, notes } = stored;
  const isWhole =
    [requestId, text, typed, taskId, state].every((value) => typeof value === "string") &&
    [attachments, annotations, quotes].every(Array.isArray);
  if (!isWhole) return [];
  return [
    {
      ...(stored as unknown as SentMessage),
      annotations: (annotations as readonly JsonValue[]).flatMap(annotationsFrom),
      notes: isRecord(notes) ? notes : {},
    },
  ];
}

/** Another version of the app may have stored them. What this one can't read goes, and the message itself stays. */
function annotationsFrom(stored: JsonValue): readonly FileAnnotations[] {
  try {
    return [fromJson(FileAnnotationsSchema, stored, { ignoreUnknownFields: true })];
  } catch {
    return [];
  }
}

interface Seen {
  /** The ids of all logged messages. */
  readonly logged: ReadonlySet<string>;
  /** The ids of those that wait at the service. */
  readonly held: ReadonlySet<string>;
  /** The thread shows all that the service has. */
  readonly isCurrent: boolean;
  /** The ids of those that this page has sent, and hears of. */
  readonly ours: { readonly has: (requestId: string) => boolean };
}

interface Settled {
  readonly left: readonly SentMessage[];
  /** The thread shows them for the first time, so nothing of them may stay in the composer. */
  readonly arrived: readonly SentMessage[];
  /** The page that sent them is gone, and they never arrived. */
  readonly lost: readonly SentMessage[];
}

/** Compares what was sent to a thread with what it shows. */
export function settleOutbox(all: readonly SentMessage[], { logged, held, isCurrent, ours }: Seen): Settled {
  const left: SentMessage[] = [];
  const arrived: SentMessage[] = [];
  const lost: SentMessage[] = [];
  for (const message of all) {
    const { requestId, state } = message;
    const isHeld = held.has(requestId);
    if (isHeld || logged.has(requestId)) {
      if (state !== "held") arrived.push(message);
      // A reply that waits in a task is shown there, and needs no record here.
      if (isHeld && !message.taskId) left.push(state === "held" ? message : { ...message, state: "held" });
    } else if (state === "failed" || ours.has(requestId) || !isCurrent) {
      // The service had a held one already. If it shows no more, somebody took it back.
      if (state !== "held") left.push(message);
    } else if (state === "sending") {
      lost.push(message);
      left.push({ ...message, state: "failed" });
    }
  }
  return { left, arrived, lost };
}
