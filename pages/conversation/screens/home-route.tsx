import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { setShowingChat } from "~/pages/platform/adapter.ts";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useActiveWorkspaceId } from "../data/active-workspace.ts";
import { mainSessionQuery } from "../data/session-queries.ts";
import { ThreadView } from "../thread/thread-view.tsx";

/** The person's home: the chat with their workspace's agent, or with the one in a Space. */
export function HomeRoute() {
  const workspaceId = useActiveWorkspaceId();
  return (
    <AuthGate>
      <Home key={workspaceId} workspaceId={workspaceId} />
    </AuthGate>
  );
}

function Home({ workspaceId }: { readonly workspaceId: string }) {
  const { name } = useBotIdentity();
  const chat = useQuery(mainSessionQuery(workspaceId));
  const sessionId = chat.data?.id ?? "";
  useEffect(() => {
    setShowingChat(sessionId);
    return () => setShowingChat("");
  }, [sessionId]);
  if (chat.error && !chat.data)
    return <ErrorNotice variant="page" error={chat.error} retry={chat.refetch} retrying={chat.isFetching} />;
  if (!chat.data) return null;
  return (
    <section aria-label={`Chat with ${name}`} className="h-full">
      <ThreadView
        workspaceId={workspaceId}
        session={chat.data}
        draftKey={`${workspaceId}.chat`}
        name={name}
      />
    </section>
  );
}
