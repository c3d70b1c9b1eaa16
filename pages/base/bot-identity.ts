import { useQuery } from "@tanstack/react-query";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { useActiveWorkspaceId } from "./active-ids.ts";
import { lookMedia, type LookMedia } from "./look-media.ts";

interface BotIdentity extends LookMedia {
  readonly workspace: Workspace | undefined;
  readonly name: string;
}

/** The bot of the workspace that is open: what it is called and how it looks. */
export function useBotIdentity(): BotIdentity {
  const activeId = useActiveWorkspaceId();
  const { data: workspace } = useQuery({
    ...workspacesQuery,
    enabled: activeId !== "",
    select: ({ workspaces }) => workspaces.find(({ id }) => id === activeId),
  });
  const { agentName = "", agentAvatar = "", agentColor = "" } = workspace ?? {};
  return { workspace, name: agentName || "Zumo", ...lookMedia(agentAvatar, agentColor) };
}
