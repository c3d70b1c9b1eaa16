import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { pathOfNode } from "~/pages/repositories/paths.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";

/**
 * Looks for a file that has left its place while nobody followed it. Where it is found, its tab and its unsaved text go
 * there; else it was deleted.
 */
export function useWhereabouts(
  source: RepositorySource,
  path: string,
  nodeId: string | undefined,
): { readonly isDeleted: boolean } {
  const cache = useQueryClient();
  const { data: place } = useQuery({
    queryKey: queryKeys.linkFile(source.repository.repoId, path, nodeId ?? ""),
    queryFn: async ({ signal }) => (await pathOfNode(source, nodeId!, signal)) ?? "",
    enabled: nodeId !== undefined,
    gcTime: 0,
    retry: false,
  });
  useEffect(() => {
    if (place && place !== path && nodeId)
      filesKeeper(cache, source.repository).found({ nodeId, from: path, to: place });
  }, [cache, source, path, nodeId, place]);
  return { isDeleted: place === "" };
}
