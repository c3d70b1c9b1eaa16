import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { versionClient } from "~/pages/api/clients/version.ts";
import { followRepository } from "~/pages/api/follow-repository.ts";
import { projectBranchQuery } from "../branches.ts";
import { statNode } from "../paths.ts";
import { syncRepository } from "./repository-sync.ts";

/** Keeps the files of a repository up to date for as long as they are on screen. */
export function useRepositorySync(workspaceId: string, repositoryId: string): { readonly live: boolean } {
  const cache = useQueryClient();
  const [live, setLive] = useState(true);
  useEffect(() => {
    if (!repositoryId) return undefined;
    const end = new AbortController();
    syncRepository(
      {
        cache,
        workspaceId,
        repositoryId,
        onLive: setLive,
        follow: followRepository,
        client: versionClient,
        async lookUp(nodeId) {
          const repository = { workspaceId, repoId: repositoryId };
          const { branchId } = await cache.fetchQuery(projectBranchQuery(repository));
          return statNode({ repository, branchId }, nodeId, end.signal);
        },
      },
      end.signal,
    );
    return () => end.abort();
  }, [cache, workspaceId, repositoryId]);
  return { live };
}
