import { useQueryClient } from "@tanstack/react-query";
import { use, useState } from "react";
import { useChatRepositoryId, useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { AgentPagePanelContext } from "~/pages/threads/tabs/panel-context.ts";
import type { PageReach } from "./serve-call.ts";
import type { PageOfAgent } from "./shown-page.ts";
import { uiDraftKey } from "./ui-drafts.ts";

/** What the calls of a page shown here reach. */
export function usePageReach({ workspaceId, sessionId, ui }: PageOfAgent, branchId: string): PageReach {
  const repositoryId = useChatRepositoryId(workspaceId);
  // The page may still be on screen, and save, when the chat around it is another one already.
  const [chatRepositoryId, setChatRepositoryId] = useState(repositoryId);
  if (!chatRepositoryId && repositoryId) setChatRepositoryId(repositoryId);
  return {
    workspaceId,
    sessionId,
    ui,
    branchId,
    client: use(SessionClientContext),
    repository: { workspaceId, repoId: useRepositoryId(workspaceId) },
    cache: useQueryClient(),
    // What the person left unsent in the page is kept here, and goes along with their next message.
    draftKey: chatRepositoryId && uiDraftKey(chatRepositoryId, ui),
    openFile: use(AgentPagePanelContext)?.openFile,
  };
}
