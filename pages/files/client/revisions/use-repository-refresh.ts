import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { followRepository } from "~/pages/api/follow-repository.ts";
import { officeDocKind } from "../document-kinds.ts";
import { fileAtPathKey } from "./use-file-at-path.ts";

const picturedPattern =
  /\.(?:png|jpe?g|webp|gif|avif|hei[cf]|tiff?|bmp|psd|exr|svg|pdf|mp4|m4v|mov|webm|mkv)$/i;

/** Reads a file anew whenever the service has made new pictures, for as long as it still waits for its own. */
export function useRepositoryRefresh(
  workspaceId: string,
  repositoryId: string,
  path: string,
  enabled: boolean,
): void {
  const cache = useQueryClient();
  const getsPicture = picturedPattern.test(path) || officeDocKind(path) !== undefined;
  const isFollowing = enabled && getsPicture && workspaceId !== "" && repositoryId !== "";
  useEffect(() => {
    if (!isFollowing) return undefined;
    const end = new AbortController();
    const refresh = (): void =>
      void cache.invalidateQueries({ queryKey: fileAtPathKey(workspaceId, repositoryId, path), exact: true });
    followRepository({ workspaceId, repoId: repositoryId }, end.signal, {
      changed: () => undefined,
      live: () => undefined,
      thumbnails: refresh,
      caughtUp: refresh,
    });
    return () => end.abort();
  }, [cache, workspaceId, repositoryId, path, isFollowing]);
}
