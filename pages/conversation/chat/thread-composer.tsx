import { type ComponentProps, use } from "react";
import { useDraft } from "~/pages/threads/data/drafts.ts";
import { keepUnsent, unsentSuffixes } from "~/pages/threads/sending/kept-unsent.ts";
import { splitQuotes } from "~/pages/threads/sending/quotes.ts";
import type { ComposedMessage } from "~/pages/threads/sending/use-sending.ts";
import { AttachmentsContext } from "../composer/attachments-state.ts";
import { Composer } from "../composer/composer.tsx";

type Kept =
  | "draftKey"
  | "value"
  | "onChange"
  | "attachments"
  | "quotes"
  | "onUnquote"
  | "replyingTo"
  | "onUnreply"
  | "label"
  | "onSubmit";

interface ThreadComposerProps extends Omit<ComponentProps<typeof Composer>, Kept> {
  readonly draftKey: string;
  readonly onSubmit: (message: ComposedMessage) => void;
  readonly titleOf: (taskId: string) => string;
  /** Whether a message to a task, or to the chat, waits for a turn to end. */
  readonly willQueue: (taskId: string) => boolean;
}

/** The composer with everything that a chat keeps of an unsent message. */
export function ThreadComposer({ draftKey, onSubmit, titleOf, willQueue, ...composer }: ThreadComposerProps) {
  const [typed, setTyped] = useDraft(draftKey);
  const { quotes } = splitQuotes(useDraft(draftKey + unsentSuffixes.quotes)[0]);
  const [taskId] = useDraft(draftKey + unsentSuffixes.taskId);
  const files = use(AttachmentsContext);
  return (
    <Composer
      {...composer}
      draftKey={draftKey}
      value={typed}
      onChange={setTyped}
      attachments={files}
      label={willQueue(taskId) ? "Queue message" : "Send message"}
      quotes={quotes}
      onUnquote={(quote) =>
        keepUnsent(draftKey, { type: "write", quotes: quotes.filter((one) => one !== quote) })
      }
      replyingTo={taskId ? titleOf(taskId) : undefined}
      onUnreply={() => keepUnsent(draftKey, { type: "write", taskId: "" })}
      onSubmit={(dictated) => onSubmit({ typed, files, quotes, dictated, taskId })}
    />
  );
}
