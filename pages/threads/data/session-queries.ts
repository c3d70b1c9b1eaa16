import { queryOptions } from "@tanstack/react-query";
import { use } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { SessionClientContext } from "../session-client.ts";

// The live thread writes every new state of a session under the same keys, so nothing here grows stale.

/** The main chat of a workspace. The service sets up what the workspace lacks when it is first asked for. */
export function useMainSessionQuery(workspaceId: string) {
  const client = use(SessionClientContext);
  return queryOptions({
    queryKey: queryKeys.mainSession(workspaceId),
    queryFn: async ({ signal }) => found(await client.getMainSession({ workspaceId }, { signal })),
    enabled: workspaceId !== "",
    staleTime: Infinity,
  });
}

/** The main chat of a Space. */
export function useSpaceChatQuery(workspaceId: string, spaceId: string) {
  const client = use(SessionClientContext);
  return queryOptions({
    queryKey: queryKeys.spaceChat(workspaceId, spaceId),
    queryFn: async ({ signal }) => found(await client.getMainSession({ workspaceId, spaceId }, { signal })),
    enabled: workspaceId !== "" && spaceId !== "",
    staleTime: Infinity,
    retry: false,
  });
}

export function useThreadQuery(workspaceId: string, sessionId: string) {
  const client = use(SessionClientContext);
  return queryOptions({
    queryKey: queryKeys.thread(workspaceId, sessionId),
    queryFn: async ({ signal }) => found(await client.getSession({ workspaceId, sessionId }, { signal })),
    enabled: workspaceId !== "" && sessionId !== "",
    retry: false,
  });
}

function found({ session }: { readonly session?: Session }): Session {
  if (!session) throw new Error("The service answered without a session.");
  return session;
}
