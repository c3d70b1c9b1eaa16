import { useQuery } from "@tanstack/react-query";
import { useMainSessionQuery, useSpaceChatQuery } from "~/pages/threads/data/session-queries.ts";

/** The session of the chat on screen, once that has asked for it; empty before. */
export function useChatId(workspaceId: string, spaceId: string | undefined): string {
  const main = useQuery({ ...useMainSessionQuery(workspaceId), enabled: false });
  const inSpace = useQuery({ ...useSpaceChatQuery(workspaceId, spaceId ?? ""), enabled: false });
  return (spaceId === undefined ? main : inSpace).data?.id ?? "";
}
