import { memo, useState } from "react";
import type { FileAnnotations, Message } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { SubmittedFromLine } from "~/pages/agent-pages/panel/submitted-from-line.tsx";
import { isMotionPiecePath } from "~/pages/base/piece-paths.ts";
import { TextWithMentions } from "~/pages/message-editor/text-with-mentions.tsx";
import type { Receipt } from "~/pages/threads/log/delivery-receipt.ts";
import type { ReadMark } from "~/pages/threads/log/turn-blocks.ts";
import { splitQuotes } from "~/pages/threads/sending/quotes.ts";
import { wasSentHere } from "~/pages/threads/sending/use-sent-messages.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { AnswerIcon } from "~/pages/ui/icons.tsx";
import { CopyMessageButton } from "./copy-message-button.tsx";
import { MessageAttachments } from "./message-attachments.tsx";
import { MessageNote } from "./message-note.tsx";
import { MotionRequestLine } from "./motion-request-line.tsx";
import { PendingMessageBar, type UnreadMessage } from "./pending-message-bar.tsx";
import { QueuedMessageEditor } from "./queued-message-editor.tsx";

interface UserMessageProps {
  /** Also the message's id, once it is logged. */
  readonly requestId: string;
  readonly text: string;
  readonly attachments?: readonly string[];
  readonly annotations?: readonly FileAnnotations[];
  /** The page that it was sent from. */
  readonly ui?: string | undefined;
  /** What went wrong with it. */
  readonly note?: string | undefined;
  readonly receipt?: Receipt | undefined;
  readonly unread?: UnreadMessage | undefined;
  /** The agent is busy with something else before it reads this. */
  readonly waits?: boolean;
  /** It came in while the agent was working, and was read then. */
  readonly joined?: ReadMark | undefined;
  /** Several people write here, and the log doesn't tell which of them wrote this. */
  readonly isShared: boolean;
  /** It isn't on its way any more. */
  readonly isLogged?: boolean;
}

const receiptLabels = { sending: "Sending…", delivered: "Delivered", read: "Read" } as const;

const joinedLabels = {
  after: "Read after the answer above",
  cut: "Read mid-reply",
  added: "Added to the reply in progress",
} as const;

const noFiles: readonly string[] = [];
const noNotes: readonly FileAnnotations[] = [];

/** What the person wrote, wherever it is on its way to the agent. */
export const UserMessage = memo(function UserMessage(props: UserMessageProps) {
  const { requestId, text, attachments = noFiles, annotations = noNotes, ui, unread, waits, joined } = props;
  const isOthers = props.isShared && !wasSentHere(requestId);
  if (ui && isMotionPiecePath(ui))
    return <MotionRequestLine text={text} note={props.note} isShared={props.isShared} />;
  return (
    <div
      data-request={requestId}
      data-waits={waits ? "" : undefined}
      role="group"
      aria-label={isOthers ? "A message of this Space" : "You"}
      // Others' messages are read out once. Nobody needs to hear again what they have just written.
      aria-live={isOthers && props.isLogged ? undefined : "off"}
      className="group/message flex flex-col items-end gap-1.5"
    >
      <MessageAttachments paths={attachments} annotations={annotations} />
      {unread?.rewrite ? (
        <QueuedMessageEditor id={unread.id} requestId={requestId} text={text} rewrite={unread.rewrite} />
      ) : (
        text && (
          <div
            className={cn(
              "max-w-[85%] rounded-2xl px-4 py-2.5 text-base wrap-anywhere whitespace-pre-wrap [unicode-bidi:plaintext]",
              !unread?.queued && "bg-fill",
              (unread ?? joined) && "shadow-ui-edge",
              unread?.queued && "text-fg-secondary",
            )}
          >
            <QuotedText text={text} />
          </div>
        )
      )}
      {ui && <SubmittedFromLine ui={ui} />}
      <MessageStatus {...props} />
    </div>
  );
});

interface LoggedUserMessageProps extends Pick<UserMessageProps, "receipt" | "joined" | "isShared"> {
  readonly message: Message;
}

/** What the person wrote, once the agent has it. */
export function LoggedUserMessage({ message, ...marks }: LoggedUserMessageProps) {
  const { messageId, text, attachments, annotations, draft, ui } = message;
  return (
    <UserMessage
      requestId={messageId}
      text={text}
      attachments={attachments}
      annotations={annotations}
      ui={draft ? undefined : ui}
      isLogged
      {...marks}
    />
  );
}

function QuotedText({ text }: { readonly text: string }) {
  const { quotes, text: words } = splitQuotes(text);
  return (
    <>
      {quotes.map((quote, index) => (
        <blockquote
          // Quotes never change their order, and the same passage may stand twice.
          // oxlint-disable-next-line react/no-array-index-key
          key={index}
          className="mb-2 border-s-2 border-line-strong ps-3 text-fg-secondary"
        >
          <TextWithMentions text={quote} />
        </blockquote>
      ))}
      <TextWithMentions text={words} />
    </>
  );
}

function MessageStatus({ requestId, text, note, receipt, unread, joined }: UserMessageProps) {
  const [hadReceipt] = useState(receipt !== undefined);
  const isEditing = unread?.rewrite !== undefined;
  const pending = unread && !isEditing && <PendingMessageBar {...unread} requestId={requestId} text={text} />;
  if (note)
    return (
      <>
        <MessageNote text={note} alert />
        {pending}
      </>
    );
  if (isEditing) return <p className="text-meta">Still queued</p>;
  if (pending) return pending;
  if (joined)
    return (
      <p className="flex items-center gap-1 text-meta">
        <AnswerIcon size={12} />
        {joinedLabels[joined]}
      </p>
    );
  return (
    <div aria-live="off" className="flex h-5 items-center gap-1 text-meta">
      {text && <CopyMessageButton text={text} />}
      {receipt && <span className={cn(!hadReceipt && "animate-fade")}>{receiptLabels[receipt]}</span>}
    </div>
  );
}
