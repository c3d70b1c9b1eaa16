import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { followRepository } from "~/pages/api/follow-repository.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { projectBranchQuery } from "~/pages/repositories/branches.ts";
import { fetchBytes, openReadByPath } from "~/pages/repositories/open-read.ts";
import { branchSelector } from "~/pages/repositories/selectors.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { agentPageLimits } from "../protocol/limits.ts";

export interface LivePage {
  readonly html: string;
  /** When it was found to have changed; 0 for what was there already. */
  readonly at: number;
}

const gatherMs = 200;

/** The text of a page's file as it changes; nothing before there is any. */
export function useLivePage(workspaceId: string, path: string, enabled: boolean): LivePage | undefined {
  const repoId = useRepositoryId(workspaceId);
  const { data: branch } = useQuery({
    ...projectBranchQuery({ workspaceId, repoId }),
    enabled: enabled && repoId !== "",
  });
  const [page, setPage] = useState<LivePage>();
  const branchId = branch?.branchId;
  useEffect(() => {
    if (!enabled || !branchId) return undefined;
    const stop = new AbortController();
    const { signal } = stop;
    const repository = { workspaceId, repoId };
    let timer: ReturnType<typeof setTimeout> | undefined;
    let known: string | undefined;
    let isReading = false;
    let wantsMore = false;

    const read = async (): Promise<void> => {
      timer = undefined;
      if (isReading) {
        wantsMore = true;
        return;
      }
      isReading = true;
      try {
        const file = await openReadByPath(
          repository,
          branchSelector({ branchId }),
          normalizeWorkspacePath(path),
          signal,
        );
        if (file.contentId !== known && file.length <= agentPageLimits.html) {
          const text = await (await fetchBytes(file.downloadUrl, path, signal)).text();
          const isChanged = known !== undefined;
          if (text.trim() && !signal.aborted) setPage({ html: text, at: isChanged ? performance.now() : 0 });
          known = file.contentId;
        }
      } catch (error) {
        // There may be no file yet; the next change tells.
        if (error instanceof ConnectError && error.code === Code.NotFound) known ??= "";
      }
      isReading = false;
      if (wantsMore) readSoon();
      wantsMore = false;
    };
    const readSoon = (): void => {
      if (!signal.aborted) timer ??= setTimeout(() => void read(), gatherMs);
    };
    void read();
    followRepository(repository, signal, {
      changed: readSoon,
      caughtUp: readSoon,
      thumbnails: () => {},
      live: () => {},
    });
    return () => {
      stop.abort();
      clearTimeout(timer);
    };
  }, [workspaceId, repoId, branchId, path, enabled]);
  return page;
}
