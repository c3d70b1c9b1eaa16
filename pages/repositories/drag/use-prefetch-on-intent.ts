import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { projectBranchQuery, type Repository } from "../branches.ts";
import type { FileEntry } from "../file-entry.ts";
import { fileQuery, fileQueryKey } from "../queries.ts";

const restMs = 50;
const freshMs = 5000;

/**
 * Reads ahead how a file is now, as soon as the pointer rests on what was shown of it. `changed` then tells whether
 * that is still the file's content.
 */
export function usePrefetchOnIntent({ workspaceId, repoId }: Repository, path: string, contentId = "") {
  const cache = useQueryClient();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const stop = (): void => clearTimeout(timer.current);
  useEffect(() => () => clearTimeout(timer.current), []);
  const repository = { workspaceId, repoId };
  const read = async (staleTime: number): Promise<void> => {
    stop();
    const branch = await cache.fetchQuery(projectBranchQuery(repository)).catch(() => undefined);
    if (branch)
      await cache.prefetchQuery({ ...fileQuery({ repository, branchId: branch.branchId }, path), staleTime });
  };
  const intent = {
    onPointerEnter: () => {
      stop();
      timer.current = setTimeout(() => void read(freshMs), restMs);
    },
    onPointerLeave: stop,
    onPointerDown: () => void read(0),
  };
  return {
    intent: contentId && repoId ? intent : {},
    changed: (): boolean => {
      const now = cache.getQueryData<FileEntry>(fileQueryKey(repository, path))?.content?.id;
      return contentId !== "" && now !== undefined && now !== "" && now !== contentId;
    },
  };
}
