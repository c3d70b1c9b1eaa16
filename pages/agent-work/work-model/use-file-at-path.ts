import { queryOptions, useQuery } from "@tanstack/react-query";
import { RenditionStatus, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { projectBranchQuery, type Repository } from "~/pages/files/client/branches.ts";
import { openReadByPath } from "~/pages/files/client/open-read.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { urlWithToken } from "~/pages/platform/media.ts";

interface FileAtPath {
  readonly url: string;
  /** The address of a small picture of it; nothing where there is none. */
  readonly thumbnail: string | undefined;
}

/** Addresses hold for longer. */
const freshMs = 5 * 60_000;
const retryDelayMs = 3000;

/**
 * A file as it is now. One that isn't there yet, because it is still being made or uploaded, is looked for
 * again as often as told; then it is gone.
 */
export function useFileAtPath(workspaceId: string, repositoryId: string, path: string, retries = 0) {
  const { data, isError } = useQuery({
    ...fileAtPathQuery({ workspaceId, repoId: repositoryId }, path),
    retry: retries,
    retryDelay: retryDelayMs,
  });
  return { file: data, gone: path === "" || isError };
}

function fileAtPathQuery(repository: Required<Pick<Repository, "workspaceId" | "repoId">>, path: string) {
  const { workspaceId, repoId } = repository;
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "path", path, `head:${repoId}`),
    queryFn: async ({ client, signal }): Promise<FileAtPath> => {
      const { branchId } = await client.ensureQueryData(projectBranchQuery(repository));
      const selector = { at: { case: "branchId", value: branchId } } as const;
      const read = await openReadByPath(repository, selector, normalizeWorkspacePath(path), signal);
      return { url: read.downloadUrl, thumbnail: await thumbnailOf(repository, read.entry, signal) };
    },
    enabled: workspaceId !== "" && repoId !== "" && path !== "",
    staleTime: freshMs,
  });
}

async function thumbnailOf(
  repository: Repository,
  { selection, thumbhash }: ZmfsNode,
  signal: AbortSignal,
): Promise<string | undefined> {
  const contentId = selection?.contentId;
  if (!contentId || thumbhash.length === 0) return undefined;
  const { thumbnails, token } = await fileClient.getThumbnails(
    { repository, contentIds: [contentId] },
    { signal },
  );
  const found = thumbnails.find((one) => one.contentId === contentId);
  return found?.status === RenditionStatus.READY && found.url ? urlWithToken(found.url, token) : undefined;
}
