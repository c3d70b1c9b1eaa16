import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { versionClient } from "~/pages/api/clients/version.ts";
import { followRepository } from "~/pages/api/follow-repository.ts";
import { syncRepository } from "./repository-sync.ts";

/** Keeps the files of a repository up to date for as long as they are on screen. */
export function useRepositorySync(
  workspaceId: string,
  repositoryId: string,
  folder: string,
): { readonly live: boolean } {
  const cache = useQueryClient();
  const [live, setLive] = useState(true);
  const current = useRef(folder);
  useEffect(() => {
    current.current = folder;
  }, [folder]);
  useEffect(() => {
    if (!repositoryId) return undefined;
    const end = new AbortController();
    syncRepository(
      {
        cache,
        workspaceId,
        repositoryId,
        folder: () => current.current,
        onLive: setLive,
        follow: followRepository,
        client: versionClient,
      },
      end.signal,
    );
    return () => end.abort();
  }, [cache, workspaceId, repositoryId]);
  return { live };
}
