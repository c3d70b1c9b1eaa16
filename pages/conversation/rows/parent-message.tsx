import { memo } from "react";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";

interface ParentMessageProps {
  readonly messageId: string;
  readonly text: string;
}

/** What the chat that started this task wrote into it. */
export const ParentMessage = memo(function ParentMessage({ messageId, text }: ParentMessageProps) {
  return (
    <div data-row={`m-${messageId}`} className="rounded-2xl px-4 py-3 text-base shadow-ui-edge">
      <p className="mb-1 text-group-label">From the main thread</p>
      <MarkdownText text={text} id={messageId} />
    </div>
  );
});
