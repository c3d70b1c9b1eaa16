import { useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";

/** Reads a file again wherever it is shown, after another version has taken its place. */
export function useRefreshFile(workspaceId: string, repositoryId: string): () => Promise<void> {
  const cache = useQueryClient();
  return useCallback(async () => {
    await Promise.all(
      [
        queryKeys.directory(workspaceId),
        queryKeys.files(workspaceId),
        queryKeys.contextFile(workspaceId),
        queryKeys.projectBranch(repositoryId),
        queryKeys.skillLibrary(workspaceId, repositoryId),
      ].map((queryKey) => cache.invalidateQueries({ queryKey })),
    );
  }, [cache, workspaceId, repositoryId]);
}
