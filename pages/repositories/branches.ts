import { queryOptions } from "@tanstack/react-query";
import type { Branch } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { versionClient } from "~/pages/api/clients/version.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";

export interface Repository {
  readonly workspaceId: string;
  readonly repoId: string;
}

/** The handle that every operation on a repository's files takes: the files as its branch has them. */
export interface RepositorySource {
  readonly repository: Repository;
  readonly branchId: string;
}

export async function getMainBranch(repository: Repository, signal?: AbortSignal): Promise<Branch> {
  const { branches, defaultBranchId } = await versionClient.listBranches({ repository }, { signal });
  const main = branches.find(({ branchId }) => branchId === defaultBranchId);
  if (!main) throw new Error("These files have no main branch.");
  return main;
}

/** A repository keeps its main branch for good. */
export function projectBranchQuery({ workspaceId, repoId }: Repository) {
  return queryOptions({
    queryKey: queryKeys.projectBranch(repoId),
    queryFn: ({ signal }) => getMainBranch({ workspaceId, repoId }, signal),
    enabled: workspaceId !== "" && repoId !== "",
    staleTime: Infinity,
    retry: false,
  });
}
