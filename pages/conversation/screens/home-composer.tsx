import { use } from "react";
import { useDraft } from "~/pages/threads/data/drafts.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { ToastAnchor } from "~/pages/ui/toast.tsx";
import { ConversationLoading } from "../chat/conversation-loading.tsx";
import { AttachmentsContext } from "../composer/attachments-state.ts";
import { Composer } from "../composer/composer.tsx";

interface HomeComposerProps {
  readonly workspaceId: string;
  readonly draftKey: string;
  readonly error: unknown;
  readonly retry: () => void;
  readonly retrying: boolean;
}

const guestDraftKey = "home.guest";

/** Lets the person write while their chat is on its way. */
export function HomeComposer({ workspaceId, draftKey, error, retry, retrying }: HomeComposerProps) {
  const [text, setText] = useDraft(draftKey, guestDraftKey);
  return (
    <div className="work-chat flex h-full flex-col">
      <div className="work-thread min-h-0 flex-1">
        {error ? (
          // The box around it makes the notice as wide as the composer. Direct children of the thread are a little
          // wider.
          <div>
            <ErrorNotice variant="banner" error={error} retry={retry} retrying={retrying} />
          </div>
        ) : (
          <ConversationLoading />
        )}
      </div>
      <div className="work-input">
        <div className="relative">
          <ToastAnchor at="chat" className="z-3" />
          <Composer
            value={text}
            onChange={setText}
            // The chat that takes the message isn't there yet.
            onSubmit={() => undefined}
            disabled
            attachments={use(AttachmentsContext)}
            workspaceId={workspaceId}
            draftKey={draftKey}
            placeholder="Create anything…"
            label="Send message"
            // Whoever opens a chat is about to write.
            // oxlint-disable-next-line jsx-a11y/no-autofocus
            autoFocus
          />
        </div>
      </div>
    </div>
  );
}
