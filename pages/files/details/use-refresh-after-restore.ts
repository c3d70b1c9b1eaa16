import { useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useRefreshFiles } from "../listing/use-folder.ts";

/** Reads a file again wherever it is shown, after another version has taken its place. */
export function useRefreshAfterRestore(workspaceId: string, repositoryId: string): () => Promise<void> {
  const cache = useQueryClient();
  const refreshFiles = useRefreshFiles(workspaceId, repositoryId);
  return useCallback(async () => {
    await Promise.all([
      refreshFiles(),
      cache.invalidateQueries({ queryKey: queryKeys.contextFile(workspaceId) }),
      cache.invalidateQueries({ queryKey: queryKeys.skillLibrary(workspaceId, repositoryId) }),
    ]);
  }, [cache, refreshFiles, workspaceId, repositoryId]);
}
