import { queryOptions, useQuery } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { projectBranchQuery, type Repository } from "~/pages/files/client/branches.ts";
import { openReadByPath } from "~/pages/files/client/open-read.ts";
import { readThumbnail } from "~/pages/files/client/thumbnails.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";

interface FileAtPath {
  readonly url: string;
  /** The address of a small picture of it; nothing where there is none. */
  readonly thumbnail: string | undefined;
  readonly contentId: string;
  readonly sizeBytes: number;
  readonly admissionId: string;
  /** A blurred picture of it; empty where there is none, or none yet. */
  readonly thumbhash: Uint8Array;
  /** In pixels; 0 when unknown. */
  readonly width: number;
  readonly height: number;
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

export function fileAtPathKey(workspaceId: string, repositoryId: string, path: string) {
  return queryKeys.files(workspaceId, "path", path, `head:${repositoryId}`);
}

function fileAtPathQuery(repository: Required<Pick<Repository, "workspaceId" | "repoId">>, path: string) {
  const { workspaceId, repoId } = repository;
  return queryOptions({
    queryKey: fileAtPathKey(workspaceId, repoId, path),
    queryFn: async ({ client, signal }): Promise<FileAtPath> => {
      const { branchId } = await client.ensureQueryData(projectBranchQuery(repository));
      const selector = { at: { case: "branchId", value: branchId } } as const;
      const read = await openReadByPath(repository, selector, normalizeWorkspacePath(path), signal);
      const { selection, thumbhash, imageWidth, imageHeight } = read.entry;
      // Only what has the one has the other.
      const hasThumbnail = selection && thumbhash.length > 0;
      const thumbnail = hasThumbnail && (await readThumbnail(repository, selection.contentId)).url;
      return {
        url: read.downloadUrl,
        thumbnail: thumbnail || undefined,
        contentId: read.contentId,
        sizeBytes: Number(read.length),
        admissionId: selection?.admissionId ?? "",
        thumbhash,
        width: imageWidth,
        height: imageHeight,
      };
    },
    enabled: workspaceId !== "" && repoId !== "" && path !== "",
    staleTime: freshMs,
  });
}
