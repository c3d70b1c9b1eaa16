import { Code, ConnectError } from "@connectrpc/connect";
import { infiniteQueryOptions } from "@tanstack/react-query";
import { contextClient } from "~/pages/api/clients/context.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";

const momentsAtOnce = 10;
const refreshMs = 5000;
/** Ten minutes of waiting; an index that takes longer is read when the panel is next opened. */
const mostRefreshes = 120;

/** What the service has found out about a picture, a video or a sound, with its moments page by page. */
export function fileContextQuery({ repository }: RepositorySource, file: FileEntry) {
  const { workspaceId, id, content, pending } = file;
  const repositoryId = repository.repoId;
  const contentId = content?.id ?? "";
  return infiniteQueryOptions({
    queryKey: queryKeys.fileContext(workspaceId, id, contentId, `zmfs:${repositoryId}`),
    queryFn: ({ pageParam: segmentOffset, signal }) =>
      contextClient.getFileContext(
        { workspaceId, repositoryId, contentId, segmentOffset, pageSize: momentsAtOnce },
        { signal },
      ),
    initialPageParam: 0,
    getNextPageParam: ({ nextSegmentOffset }) => nextSegmentOffset,
    enabled: contentId !== "" && !pending,
    retry: false,
    refetchInterval: ({ state: { data, dataUpdateCount } }) => {
      const status = data?.pages[0]?.index?.status ?? "";
      return ["queued", "indexing"].includes(status) && dataUpdateCount < mostRefreshes ? refreshMs : false;
    },
  });
}

/** Indexing is off for the whole workspace. */
export function isIndexingOff(error: unknown): boolean {
  return error instanceof ConnectError && error.code === Code.FailedPrecondition;
}
