import { useQuery } from "@tanstack/react-query";
import { useIsWorkspaceAdmin } from "~/pages/base/people.ts";
import { canWriteQuery } from "~/pages/repositories/repository-role.ts";

/** Admins bring back what everybody shares, and whoever may edit a place brings back what was in it. */
export function useCanRestore(workspaceId: string, repositoryId: string, isShared: boolean): boolean {
  const isAdmin = useIsWorkspaceAdmin(workspaceId);
  const { data: canWrite = false } = useQuery(canWriteQuery({ workspaceId, repoId: repositoryId }));
  return isShared ? isAdmin : canWrite;
}
