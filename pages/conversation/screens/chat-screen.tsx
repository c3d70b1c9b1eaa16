import type { UseQueryResult } from "@tanstack/react-query";
import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { type ReactNode, use, useCallback, useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { taskDraftKey, useMovedDraft } from "~/pages/threads/data/drafts.ts";
import { SidePanelContext } from "~/pages/threads/tabs/side-panel-context.ts";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { ChatHeader } from "../chat/chat-header.tsx";
import { type ConnectionStatus, ThreadView } from "../chat/thread-view.tsx";
import { AttachmentsProvider } from "../composer/attachments-provider.tsx";
import { FinderToggle } from "./finder-toggle.tsx";
import { HomeComposer } from "./home-composer.tsx";

const route = getRouteApi("/");

interface ChatScreenProps {
  readonly workspaceId: string;
  readonly chat: UseQueryResult<Session>;
  readonly draftKey: string;
  readonly title: string;
  /** What the chat is called to who can't see it. */
  readonly label: string;
  /** The actions in its bar. */
  readonly children?: ReactNode;
}

/** A main chat under its bar. */
export function ChatScreen({ workspaceId, chat, draftKey, title, label, children }: ChatScreenProps) {
  const { name } = useBotIdentity();
  const [status, setStatus] = useState<ConnectionStatus>("connecting");
  const [unfolded, setUnfolded] = useUnfoldedSearch();
  const session = chat.data;
  // A reply that comes back from a notification knows only the session.
  useMovedDraft(draftKey, session && taskDraftKey(workspaceId, session.id));
  return (
    <section aria-label={label} className="flex h-full flex-col">
      <ChatHeader title={title} status={status === "reconnecting" && "Reconnecting…"}>
        {children}
        <FinderToggle />
      </ChatHeader>
      <div className="min-h-0 flex-1">
        {session ? (
          <ThreadView
            key={session.id}
            workspaceId={workspaceId}
            session={session}
            draftKey={draftKey}
            name={name}
            onStatus={setStatus}
            unfolded={unfolded}
            onUnfold={setUnfolded}
            onAsk={use(SidePanelContext).uncover}
          />
        ) : (
          <DrawnApart>
            <AttachmentsProvider workspaceId={workspaceId} draftKey={draftKey}>
              <HomeComposer
                workspaceId={workspaceId}
                draftKey={draftKey}
                error={chat.error}
                retry={() => void chat.refetch()}
                retrying={chat.isFetching}
              />
            </AttachmentsProvider>
          </DrawnApart>
        )}
      </div>
    </section>
  );
}

/** The task that shows its steps is part of the address, so that links lead to it. */
function useUnfoldedSearch(): readonly [taskId: string | undefined, unfold: (taskId: string) => void] {
  const navigate = useNavigate();
  const { steps } = route.useSearch();
  const unfold = useCallback(
    (taskId: string) => {
      const search = (before: object) => ({ ...before, steps: taskId || undefined });
      void navigate({ to: "/", search, replace: true, resetScroll: false });
    },
    [navigate],
  );
  return [steps, unfold];
}
