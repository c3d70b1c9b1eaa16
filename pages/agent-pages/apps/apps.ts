import { queryOptions, useQuery } from "@tanstack/react-query";
import { appClient } from "~/pages/api/clients/app.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";

/** The apps that the agent has made in a repository. */
export function useApps(workspaceId: string, repositoryId: string, enabled = true) {
  const query = appsQuery(workspaceId, repositoryId);
  return useQuery({ ...query, enabled: enabled && workspaceId !== "" && repositoryId !== "" });
}

function appsQuery(workspaceId: string, repositoryId: string) {
  return queryOptions({
    queryKey: queryKeys.apps(workspaceId, repositoryId),
    queryFn: async ({ signal }) => (await appClient.listApps({ workspaceId, repositoryId }, { signal })).apps,
    staleTime: 30_000,
    retry: false,
  });
}
