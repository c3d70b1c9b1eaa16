import type { ReactNode } from "react";
import { TextWithMentions } from "~/pages/message-editor/text-with-mentions.tsx";
import { Chip } from "~/pages/ui/chip.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { iconSize, QuoteIcon, ReplyIcon } from "~/pages/ui/icons.tsx";

interface MessageContextProps {
  readonly quotes: readonly string[];
  readonly onUnquote: (quote: string) => void;
  /** The title of the task that the message will answer. */
  readonly replyingTo: string | undefined;
  readonly onUnreply: () => void;
}

/** What the next message refers to. */
export function MessageContext({ quotes, onUnquote, replyingTo, onUnreply }: MessageContextProps) {
  if (replyingTo === undefined && quotes.length === 0) return null;
  return (
    <div className="flex flex-col gap-1 px-2 pt-2">
      {replyingTo !== undefined && <ReplyChip title={replyingTo} onRemove={onUnreply} />}
      {quotes.length > 0 && (
        <ul aria-label="Quotes" className="flex max-h-24 flex-col gap-1 overflow-y-auto">
          {quotes.map((quote) => (
            <li key={quote} className="flex min-w-0">
              <QuoteChip quote={quote} onRemove={() => onUnquote(quote)} />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

interface RemovableChipProps {
  readonly icon: ReactNode;
  readonly removeLabel: string;
  readonly onRemove: () => void;
  readonly children: ReactNode;
}

function RemovableChip({ icon, removeLabel, onRemove, children }: RemovableChipProps) {
  return (
    <Chip className="w-fit cursor-default pe-1 font-normal text-fg-secondary">
      {icon}
      <span className="min-w-0 truncate">{children}</span>
      <CloseButton label={removeLabel} size="2xs" round side="top" onClick={onRemove} />
    </Chip>
  );
}

interface QuoteChipProps {
  readonly quote: string;
  readonly onRemove: () => void;
}

function QuoteChip({ quote, onRemove }: QuoteChipProps) {
  return (
    <RemovableChip
      icon={<QuoteIcon size={iconSize.sm} aria-hidden />}
      removeLabel="Remove quote"
      onRemove={onRemove}
    >
      “<TextWithMentions text={quote} />”
    </RemovableChip>
  );
}

interface ReplyChipProps {
  readonly title: string;
  readonly onRemove: () => void;
}

function ReplyChip({ title, onRemove }: ReplyChipProps) {
  return (
    <RemovableChip
      icon={<ReplyIcon size={iconSize.sm} aria-hidden />}
      removeLabel="Stop replying to the task"
      onRemove={onRemove}
    >
      Replying to <span className="font-medium text-fg">{title}</span>
    </RemovableChip>
  );
}
