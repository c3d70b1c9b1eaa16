import { queryOptions } from "@tanstack/react-query";
import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { fileClient } from "~/pages/api/clients.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { readThumbnail } from "~/pages/files/client/thumbnails.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";

interface OutputFile {
  readonly sizeBytes: bigint;
  readonly thumbnail: Awaited<ReturnType<typeof readThumbnail>> | undefined;
}

/** As long as the addresses of pictures hold. */
const freshMs = 10 * 60_000;
const lookAgainMs = 2000;

/** A file as the task left it. Only one that the service has published can be read. */
export function outputFileQuery(workspaceId: string, stored: PresentedFile | undefined) {
  const { repositoryId: repoId = "", revisionId = "", path = "", published = false } = stored ?? {};
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "revision", revisionId, path),
    queryFn: async ({ signal }): Promise<OutputFile> => {
      const repository = { workspaceId, repoId };
      const selector = { at: { case: "revisionId", value: revisionId } } as const;
      const request = { repository, selector, path: normalizeWorkspacePath(path) };
      const { entry } = await fileClient.resolvePath(request, { signal });
      const { contentId = "", length = 0n } = entry?.selection ?? {};
      const thumbnail = contentId ? await readThumbnail(repository, contentId, signal) : undefined;
      return { sizeBytes: length, thumbnail };
    },
    enabled: workspaceId !== "" && repoId !== "" && revisionId !== "" && published,
    staleTime: freshMs,
    refetchInterval: ({ state }) => (state.data?.thumbnail?.pending ? lookAgainMs : false),
    retry: false,
  });
}
