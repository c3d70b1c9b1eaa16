import { use } from "react";
import { mentionsToPlainText } from "~/pages/base/mentions.ts";
import { DraftKeyContext, QueuedChangeContext } from "~/pages/threads/sending/contexts.ts";
import { keepUnsent } from "~/pages/threads/sending/kept-unsent.ts";
import type { PendingLabel } from "~/pages/threads/sending/queued-message-label.ts";
import type { Rewrite } from "~/pages/threads/sending/unsent.ts";
import { shortQuote } from "~/pages/threads/words/short-quote.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { CloseIcon, EditIcon, LatestIcon } from "~/pages/ui/icons.tsx";
import { shownWhenPointed } from "./shown-when-pointed.ts";

/** How a message stands that the service holds and the agent hasn't read. */
export interface UnreadMessage {
  /** The submission's. */
  readonly id: string;
  readonly label: PendingLabel;
  /** It waits for the turn to end. */
  readonly queued: boolean;
  /** A change of it is under way. */
  readonly busy: boolean;
  /** The person wrote it. In a Space nobody changes what others say; sending it now is for all. */
  readonly isOwn: boolean;
  /** What the person is making of it, maybe since before a restart. */
  readonly rewrite: Rewrite | undefined;
}

interface PendingMessageBarProps extends UnreadMessage {
  readonly requestId: string;
  readonly text: string;
}

/** Tells when a message will be read, and lets the person take it back, rewrite it or send it now. */
export function PendingMessageBar(props: PendingMessageBarProps) {
  const { id, requestId, text, label, queued, busy, isOwn } = props;
  const draftKey = use(DraftKeyContext);
  const change = use(QueuedChangeContext);
  const quoted = `“${shortQuote(mentionsToPlainText(text))}”`;
  const looks = { variant: "ghost", size: "2xs", round: true, className: shownWhenPointed } as const;
  return (
    <div className="flex min-h-5 max-w-full items-center gap-1 text-meta">
      <span className={cn("flex min-w-0 items-center gap-1 pe-1", queued && !busy && shownWhenPointed)}>
        <LatestIcon size={12} />
        <span className="truncate">
          {label.head}
          {label.detail !== undefined && <span className="@max-md:hidden"> · {label.detail}</span>}
        </span>
      </span>
      {!busy && isOwn && (
        <IconButton
          {...looks}
          // Alone, it leaves the label at the edge of its message while it doesn't show.
          className={cn(looks.className, !queued && "order-first")}
          label="Cancel"
          aria-label={`Cancel ${queued ? "queued message" : "message"} ${quoted}`}
          onClick={() => change(id, { gone: true })}
        >
          <CloseIcon />
        </IconButton>
      )}
      {!busy && isOwn && queued && (
        <IconButton
          {...looks}
          label="Edit"
          aria-label={`Edit ${quoted}`}
          onClick={() => keepUnsent(draftKey, { type: "rewrite", requestId, rewrite: { text, from: text } })}
        >
          <EditIcon />
        </IconButton>
      )}
      {!busy && queued && (
        <Button
          variant="ghost"
          size="2xs"
          round
          // Its word ends where the message does.
          className="-me-1.5"
          aria-label={`Send now ${quoted}`}
          onClick={() => change(id, { steered: true })}
        >
          Send now
        </Button>
      )}
    </div>
  );
}
