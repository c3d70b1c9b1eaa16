import { queryOptions, useQuery } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { projectBranchQuery, type Repository } from "../branches.ts";
import { branchSelector } from "../selectors.ts";
import { addressFreshMs, readFileAt, type StoredFile } from "./stored-file.ts";

const retryDelayMs = 3000;

/**
 * A file as it is now. One that isn't there yet, because it is still being made or uploaded, is looked for
 * again as often as told; then it is gone.
 */
export function useFileAtPath(workspaceId: string, repositoryId: string, path: string, retries = 0) {
  const { data, isError, error } = useQuery({
    ...fileAtPathQuery({ workspaceId, repoId: repositoryId }, path),
    retry: retries,
    retryDelay: retryDelayMs,
  });
  return { file: data, gone: path === "" || isError, error };
}

export function fileAtPathKey(workspaceId: string, repositoryId: string, path: string) {
  return queryKeys.files(workspaceId, "path", path, `head:${repositoryId}`);
}

function fileAtPathQuery(repository: Required<Pick<Repository, "workspaceId" | "repoId">>, path: string) {
  const { workspaceId, repoId } = repository;
  return queryOptions({
    queryKey: fileAtPathKey(workspaceId, repoId, path),
    queryFn: async ({ client, signal }): Promise<StoredFile> => {
      const { branchId } = await client.ensureQueryData(projectBranchQuery(repository));
      return readFileAt(repository, branchSelector({ branchId }), path, signal);
    },
    enabled: workspaceId !== "" && repoId !== "" && path !== "",
    staleTime: addressFreshMs,
  });
}
