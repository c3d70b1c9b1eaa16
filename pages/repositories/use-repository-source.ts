import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { projectBranchQuery, type RepositorySource } from "./branches.ts";

interface UsedSource {
  /** Known once the main branch is. */
  readonly source: RepositorySource | undefined;
  readonly error: unknown;
  readonly retry: () => void;
}

/** The files of a repository as they are now. */
export function useRepositorySource(workspaceId: string, repositoryId: string): UsedSource {
  const repository = useMemo(() => ({ workspaceId, repoId: repositoryId }), [workspaceId, repositoryId]);
  const { data, error, refetch } = useQuery(projectBranchQuery(repository));
  const branchId = data?.branchId;
  const source = useMemo(() => (branchId ? { repository, branchId } : undefined), [repository, branchId]);
  return { source, error, retry: () => void refetch() };
}
