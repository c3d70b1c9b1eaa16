import { queryOptions, useQuery } from "@tanstack/react-query";
import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { type FileEntry, toFileEntry } from "~/pages/files/client/file-entry.ts";
import { openReadByPath } from "~/pages/files/client/open-read.ts";
import { readThumbnail } from "~/pages/files/client/thumbnails.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { useFileAtPath } from "~/pages/files/client/revisions/use-file-at-path.ts";

interface OutputFile {
  readonly url: string;
  readonly entry: FileEntry;
  readonly thumbnail: Awaited<ReturnType<typeof readThumbnail>> | undefined;
}

/** As long as the addresses hold. */
const freshMs = 5 * 60_000;
const lookAgainMs = 2000;

/** A file as the task left it. Only one that the service has published can be read. */
export function outputFileQuery(workspaceId: string, stored: PresentedFile | undefined) {
  const { repositoryId: repoId = "", revisionId = "", path = "", published = false } = stored ?? {};
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "revision", revisionId, path),
    queryFn: async ({ signal }): Promise<OutputFile> => {
      const repository = { workspaceId, repoId };
      const selector = { at: { case: "revisionId", value: revisionId } } as const;
      const place = normalizeWorkspacePath(path);
      const read = await openReadByPath(repository, selector, place, signal);
      const { contentId } = read;
      return {
        url: read.downloadUrl,
        entry: toFileEntry(workspaceId, place, read.entry),
        thumbnail: contentId ? await readThumbnail(repository, contentId) : undefined,
      };
    },
    enabled: workspaceId !== "" && repoId !== "" && revisionId !== "" && published,
    staleTime: freshMs,
    refetchInterval: ({ state }) => (state.data?.thumbnail?.pending ? lookAgainMs : false),
    structuralSharing: false,
    retry: false,
  });
}

interface OutputMedia {
  readonly state: "waiting" | "loading" | "missing" | "ready";
  readonly url?: string | undefined;
  readonly thumbnail?: string | undefined;
  readonly entry?: FileEntry | undefined;
}

/** What there is to see of an output: as it was made, or the file that took its place since. */
export function useOutputMedia(
  workspaceId: string,
  repositoryId: string,
  path: string,
  stored: PresentedFile | undefined,
): OutputMedia {
  const isKept = stored?.published === true && !stored.replaced;
  const isWaiting = !isKept && stored?.uploading === true;
  const kept = useQuery(outputFileQuery(workspaceId, isKept ? stored : undefined));
  const head = useFileAtPath(workspaceId, isKept || isWaiting ? "" : repositoryId, path);
  if (isWaiting) return { state: "waiting" };
  if (!isKept) return { ...head.file, state: head.file ? "ready" : head.gone ? "missing" : "loading" };
  if (!kept.data) return { state: kept.isError ? "missing" : "loading" };
  const { url, thumbnail, entry } = kept.data;
  return { state: "ready", url, thumbnail: thumbnail?.url || undefined, entry };
}
