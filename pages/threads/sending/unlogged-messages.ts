import type { FileAnnotations, Submission, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { SubmissionChange } from "./contexts.ts";
import type { FilesViewed, MessageContent } from "./message-content.ts";

/** A message of the person's that is on its way: no view of the session has shown it yet. */
export interface MessageOnItsWay extends MessageContent {
  readonly requestId: string;
  readonly queue: boolean;
  readonly viewing: FilesViewed;
}

/** What was asked for a held message. It stays after it went through, as the next view may come later. */
export interface AskedChange {
  readonly change: SubmissionChange;
  /** Of the message. */
  readonly requestId: string;
  /** The text that an edit began with. */
  readonly from: string;
  readonly pending: boolean;
}

/** A message that isn't in the log. */
export interface UnloggedMessage {
  readonly requestId: string;
  /** Empty until the service holds the message. */
  readonly id: string;
  readonly submission: Submission | undefined;
  readonly text: string;
  readonly attachments: readonly string[];
  readonly annotations: readonly FileAnnotations[];
  readonly viewing: FilesViewed;
  /** The chat that started this task wrote it. */
  readonly parent: boolean;
  readonly status: "delivered" | "sending";
  readonly queued: boolean;
  /** The turn failed, and this is the last message that it leaves unread. */
  readonly failed: boolean;
}

interface Facts {
  readonly view: View | undefined;
  /** The ids of all logged messages. */
  readonly logged: ReadonlySet<string>;
  readonly sending: readonly MessageOnItsWay[];
  readonly changes: ReadonlyMap<string, AskedChange>;
}

/** First what the service holds, then what is on its way there. */
export function unloggedMessages({ view, logged, sending, changes }: Facts): readonly UnloggedMessage[] {
  const held = heldSubmissions(view, logged).filter(({ id }) => !isWithdrawn(changes.get(id)));
  const known = new Set(view?.submissions.map(({ requestId }) => requestId));
  const hasFailed = view?.session?.turn?.outcome === "failed";
  return [
    ...held.map((submission, index): UnloggedMessage => {
      const { id, requestId, attachments, annotations, author, queued } = submission;
      const asked = changes.get(id);
      return {
        requestId: requestId || id,
        id,
        submission,
        text: shownText(submission, asked),
        attachments,
        annotations,
        viewing: sending.find((one) => one.requestId === requestId)?.viewing,
        parent: author.startsWith("parent:"),
        status: "delivered",
        queued: queued && !(asked && "steered" in asked.change && !asked.pending),
        failed: hasFailed && index === held.length - 1,
      };
    }),
    ...sending
      .filter(({ requestId }) => !known.has(requestId) && !logged.has(requestId))
      .map(({ requestId, text, attachments, annotations, viewing, queue }): UnloggedMessage => ({
        requestId,
        id: "",
        submission: undefined,
        text,
        attachments,
        annotations,
        viewing,
        parent: false,
        status: "sending",
        queued: queue,
        failed: false,
      })),
  ];
}

export function heldSubmissions(view: View | undefined, logged: ReadonlySet<string>): readonly Submission[] {
  return view?.submissions.filter(({ requestId }) => !logged.has(requestId)) ?? [];
}

function isWithdrawn(asked: AskedChange | undefined): boolean {
  return asked !== undefined && "gone" in asked.change && !asked.pending;
}

/** An edit shows at once, and until the service tells of it. */
function shownText({ text }: Submission, asked: AskedChange | undefined): string {
  if (!asked || !("text" in asked.change)) return text;
  return asked.pending || text === asked.from ? asked.change.text : text;
}
