import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "./branches.ts";
import { pathOfNode } from "./paths.ts";
import { filesKeeper } from "./sync/files-keeper.ts";

/**
 * Looks for a file or folder that has left its place before anybody told of it. Where it is found, its tab and its unsaved
 * text go there; else it was deleted.
 */
export function useWhereabouts(
  source: RepositorySource | undefined,
  path: string,
  nodeId: string | undefined,
): { readonly isDeleted: boolean; readonly isElsewhere: boolean } {
  const cache = useQueryClient();
  const isWanted = source !== undefined && nodeId !== undefined;
  const { data: place, isPending } = useQuery({
    queryKey: queryKeys.linkFile(source?.repository.repoId ?? "", path, nodeId ?? ""),
    queryFn: async ({ signal }) =>
      (await pathOfNode(source!, nodeId!, signal))?.replace(/(?<=.)\/$/, "") ?? "",
    enabled: isWanted,
    gcTime: 0,
    retry: false,
  });
  useEffect(() => {
    if (source && place && place !== path && nodeId)
      filesKeeper(cache, source.repository).found({ nodeId, from: path, to: place });
  }, [cache, source, path, nodeId, place]);
  return {
    isDeleted: place === "",
    /** As long as nobody knows, it may be. */
    isElsewhere: isWanted && (isPending || !!place),
  };
}
