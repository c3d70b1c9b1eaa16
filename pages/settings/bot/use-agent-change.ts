import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";

type AgentChange = Partial<Pick<Workspace, "agentName" | "agentAvatar" | "agentColor">>;

/** Changes the bot's name or look. Each change waits for the one before, and leaves the rest as the service has it. */
export function useAgentChange({ id: workspaceId }: Workspace) {
  const queries = useQueryClient();
  const tellLate = useLateFailure();
  return useMutation({
    scope: { id: `agent-${workspaceId}` },
    async mutationFn(change: AgentChange) {
      const { workspaces } = await queries.fetchQuery({ ...workspacesQuery, staleTime: 0 });
      const { agentName, agentAvatar, agentColor } = workspaces.find(({ id }) => id === workspaceId) ?? {};
      await workspaceClient.updateWorkspaceAgent({
        workspaceId,
        ...{ agentName, agentAvatar, agentColor },
        ...change,
      });
    },
    onSuccess: () => queries.invalidateQueries({ queryKey: workspacesQuery.queryKey }),
    onError: (error) => tellLate("Your bot didn’t change", error),
  });
}
