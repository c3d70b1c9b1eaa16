import { useQuery, useQueryClient } from "@tanstack/react-query";
import { getRouteApi } from "@tanstack/react-router";
import { useMemo } from "react";
import { useActiveWorkspaceId } from "~/pages/base/active-ids.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { mineId } from "~/pages/repositories/places.ts";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { chatDraftKey } from "~/pages/threads/data/drafts.ts";
import { usePersonalRepository } from "~/pages/threads/data/personal-repository.ts";
import {
  repositoryOfSpace,
  RepositoryScope,
  type ScopedRepository,
} from "~/pages/threads/data/repository-scope.tsx";
import { useMainSessionQuery } from "~/pages/threads/data/session-queries.ts";
import { useSpaces } from "~/pages/threads/data/spaces.ts";
import { madeFilesOf } from "~/pages/threads/log/made-files.ts";
import { RememberHomeView, useHomeView } from "~/pages/threads/tabs/home-view.ts";
import type { ChatFiles } from "~/pages/threads/tabs/side-panel.ts";
import { useUnsavedTabs } from "~/pages/threads/tabs/unsaved-tabs.ts";
import { readThread } from "~/pages/threads/thread.ts";
import { ChatScreen } from "./chat-screen.tsx";
import { SidePanel } from "./side-panel.tsx";
import { SpaceScreen } from "./space-screen.tsx";
import { useChatId } from "./use-chat-id.ts";
import { useMainPanel } from "./use-main-panel.ts";
import { useSpacePanel } from "./use-space-panel.ts";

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
  const { space: spaceId } = route.useSearch();
  const home = useHomeView(workspaceId);
  const isUnsaved = useUnsavedTabs(workspaceId);
  const personal = usePersonalRepository(workspaceId);
  const main = useMainPanel(home, isUnsaved, personal.id);
  const spaces = useSpaces(workspaceId);
  const space = spaces.list.find(({ id }) => id === spaceId);
  const inSpace = useSpacePanel(home, isUnsaved, spaceId ?? "", space?.repositoryId);
  const repository = useMemo(
    // The main chat works in the person's own files, as everything without a scope does.
    (): ScopedRepository | undefined =>
      space ? repositoryOfSpace(space) : spaceId === undefined ? undefined : { state: "loading" },
    [spaceId, space],
  );
  const chatId = useChatId(workspaceId, spaceId);
  const cache = useQueryClient();
  const findFiles = (): ChatFiles => {
    const { view, entries } = readThread(cache, workspaceId, chatId);
    return {
      place: spaceId ?? mineId,
      repositoryId: space?.repositoryId,
      pages: view?.presentedUis ?? [],
      made: madeFilesOf(entries),
    };
  };
  return (
    <RepositoryScope repository={repository}>
      <RememberHomeView
        workspaceId={workspaceId}
        restoring={home.restored !== undefined}
        tabs={main.panel.tabs}
      />
      <SidePanel
        workspaceId={workspaceId}
        chatId={chatId}
        repositoryId={spaceId === undefined ? personal.id : (space?.repositoryId ?? "")}
        ownRepositoryId={personal.id}
        keeper={spaceId === undefined ? main : inSpace}
        // Who isn't in the Space has nothing of it to see.
        isAvailable={workspaceId !== "" && (spaceId === undefined || space !== undefined)}
        isComing={spaceId !== undefined && !space && spaces.pending && inSpace.panel.isOpen}
        finder={spaceId === undefined ? "all" : "space"}
        findFiles={findFiles}
      >
        {spaceId === undefined ? (
          <MainChat workspaceId={workspaceId} />
        ) : (
          <SpaceScreen key={spaceId} workspaceId={workspaceId} spaceId={spaceId} />
        )}
      </SidePanel>
    </RepositoryScope>
  );
}

function MainChat({ workspaceId }: { readonly workspaceId: string }) {
  const { name } = useBotIdentity();
  const chat = useQuery(useMainSessionQuery(workspaceId));
  return (
    <ChatScreen
      workspaceId={workspaceId}
      chat={chat}
      draftKey={chatDraftKey(workspaceId)}
      title={name}
      label={`Chat with ${name}`}
    />
  );
}
