import type { ReactNode } from "react";
import { Chip } from "~/pages/ui/chip.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { iconSize, QuoteIcon, ReplyIcon } from "~/pages/ui/icons.tsx";
import { TextWithMentions } from "../editor/text-with-mentions.tsx";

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

export function QuoteChip({ quote, onRemove }: QuoteChipProps) {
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

export function ReplyChip({ title, onRemove }: ReplyChipProps) {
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
