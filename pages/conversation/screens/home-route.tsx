import { useQuery } from "@tanstack/react-query";
import { getRouteApi } from "@tanstack/react-router";
import { errorMessage } from "~/pages/api/errors.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { useActiveWorkspaceId } from "../live/data/active-workspace.ts";
import { usePersonalRepository } from "../live/data/personal-repository.ts";
import { mainSessionQuery } from "../live/data/session-queries.ts";
import { ChatScreen } from "./chat-screen.tsx";
import { HomePanel } from "./home-panel.tsx";
import { SpaceScreen } from "./space-screen.tsx";

const route = getRouteApi("/");

/** The person's home: the chat with their workspace's agent, or the one of a Space. */
export function HomeRoute() {
  const workspaceId = useActiveWorkspaceId();
  return (
    <AuthGate>
      <Home key={workspaceId} workspaceId={workspaceId} />
    </AuthGate>
  );
}

function Home({ workspaceId }: { readonly workspaceId: string }) {
  const { space } = route.useSearch();
  return (
    <HomePanel workspaceId={workspaceId} spaceId={space}>
      {space ? (
        <SpaceScreen key={space} workspaceId={workspaceId} spaceId={space} />
      ) : (
        <MainChat workspaceId={workspaceId} />
      )}
    </HomePanel>
  );
}

function MainChat({ workspaceId }: { readonly workspaceId: string }) {
  const { name } = useBotIdentity();
  const chat = useQuery(mainSessionQuery(workspaceId));
  const { error } = usePersonalRepository(workspaceId);
  return (
    <ChatScreen
      workspaceId={workspaceId}
      chat={chat}
      draftKey={`${workspaceId}.chat`}
      title={name}
      label={`Chat with ${name}`}
      blocked={error ? errorMessage(error) : undefined}
    />
  );
}
