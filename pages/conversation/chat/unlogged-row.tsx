/*
 * Draws one message that was sent but isn't in the log yet. A message with a parent gets a plain
 * row with a note, and any other gets the full user message with its waiting label, receipt and
 * state of change. The label, the failure and the kept rewrite are worked out first from the
 * chat's turn, thread and sending state, so the row holds no state of its own beyond the stored
 * drafts it reads.
 */
import { blockerSentence } from "~/pages/agent-work/blockers/run-stop.ts";
import { useUserId } from "~/pages/base/people.ts";
import { useDraft } from "~/pages/threads/data/drafts.ts";
import { parseRewrites, unsentSuffixes } from "~/pages/threads/sending/kept-unsent.ts";
import { waitingLabel } from "~/pages/threads/sending/queued-message-label.ts";
import type { UnloggedMessage } from "~/pages/threads/sending/unlogged-messages.ts";
import { MessageNote } from "../rows/message-note.tsx";
import { ParentMessage } from "../rows/parent-message.tsx";
import { UserMessage } from "../rows/user-message.tsx";
import type { Chat } from "./use-chat.ts";

interface UnloggedRowProps {
  readonly chat: Chat;
  readonly message: UnloggedMessage;
}

/** A message that the person sent and the log doesn't have, with when it will be read. */
export function UnloggedRow({ chat, message }: UnloggedRowProps) {
  const { session, thread, sending, receipt, name, taskLog } = chat;
  const { id, requestId, text, attachments, annotations, queued, failed } = message;
  const { turn } = session;
  const userId = useUserId();
  // Rewrites are kept under the chat's draft key plus a suffix, all in one draft, and are looked
  // up by the message's requestId.
  const [rewrites] = useDraft(chat.draftKey + unsentSuffixes.rewrites);
  const author = message.submission?.author;
  // The change already asked for on this message, if there is one. While it is pending, the row is
  // busy and the kept rewrite is left out.
  const asked = sending.changes.get(id);
  // While it is being saved, the message shows its new text.
  const rewrite = queued && !asked?.pending ? parseRewrites(rewrites)[requestId] : undefined;
  const { unlogged, stopping } = sending;
  const reader = taskLog ? undefined : name;
  const label = waitingLabel(message, { turn, thread, unlogged, name: reader, asked, stopping });
  // Needs a turn as well as the failed mark, because the sentence comes from the turn's failure
  // code.
  const failure = failed && turn ? blockerSentence(turn.failureCode, { name, task: taskLog }) : undefined;
  if (message.parent)
    return (
      <div className="grid gap-1.5">
        <ParentMessage messageId={requestId} text={text} />
        <MessageNote text={failure ?? "Not read yet"} alert={failure !== undefined} />
      </div>
    );
  // A message next in line passes on queued as false, unless a rewrite of it was already begun. A
  // message without an author counts as the person's own.
  return (
    <UserMessage
      requestId={requestId}
      text={text}
      attachments={attachments}
      annotations={annotations}
      ui={message.submission?.draft ? undefined : message.submission?.ui}
      note={failure}
      waits={queued || label !== undefined}
      isShared={session.spaceId !== ""}
      // The agent is about to read the first of the queue: nobody begins to change it any more.
      unread={
        label && {
          id,
          label,
          queued: queued && (!label.isNext || rewrite !== undefined),
          busy: asked?.pending === true,
          isOwn: !author || author === userId,
          rewrite,
        }
      }
      receipt={receipt?.messageId === requestId ? receipt.receipt : undefined}
    />
  );
}
