import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";

/** Hears where a repository's files go although none of them may be on screen. What does so loads once it is needed. */
export function useFollowedFiles(workspaceId: string, repositoryId: string, enabled: boolean): void {
  const cache = useQueryClient();
  const isOn = enabled && workspaceId !== "" && repositoryId !== "";
  useEffect(() => {
    if (!isOn) return undefined;
    let isOver = false;
    let leave = (): void => {
      isOver = true;
    };
    void import("./sync/files-keeper.ts").then(({ filesKeeper }) => {
      if (!isOver) leave = filesKeeper(cache, { workspaceId, repoId: repositoryId }).follow();
    });
    return () => leave();
  }, [cache, workspaceId, repositoryId, isOn]);
}
