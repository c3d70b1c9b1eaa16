import { useQuery } from "@tanstack/react-query";
import { RepositoryRole } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { repositoryClient } from "~/pages/api/clients.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useIsWorkspaceAdmin } from "~/pages/base/people.ts";

/** Admins bring back what everybody shares, and whoever may edit a place brings back what was in it. */
export function useCanRestore(workspaceId: string, repositoryId: string, isShared: boolean): boolean {
  const isAdmin = useIsWorkspaceAdmin(workspaceId);
  const { data: role = RepositoryRole.UNSPECIFIED } = useQuery({
    queryKey: queryKeys.projectRepository(repositoryId),
    queryFn: async ({ signal }) => {
      const repository = { workspaceId, repoId: repositoryId };
      return (await repositoryClient.getRepository({ repository }, { signal })).repository?.role;
    },
    retry: false,
  });
  return isShared ? isAdmin : role >= RepositoryRole.WRITER;
}
