import { queryOptions, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { contextClient } from "~/pages/api/clients/context.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";

const askedAtOnce = 100;
const checkMs = 5000;
const mostChecks = 120;
const freshMs = 30_000;

/** How far the service is with what pictures and videos show, by the file's id. */
export function useIndexStatus(
  files: readonly FileEntry[],
  repositoryId: string,
): ReadonlyMap<string, string | undefined> {
  const media = useMemo(
    () =>
      files.filter(
        ({ pending, content }) =>
          !pending && content && content.id !== "" && /^(?:image|video)\//.test(content.mimeType),
      ),
    [files],
  );
  const contentIds = useMemo(() => [...new Set(media.map(({ content }) => content!.id))], [media]);
  const { data } = useQuery(indexStatusQuery(media[0]?.workspaceId ?? "", repositoryId, contentIds));
  return useMemo(() => new Map(media.map(({ id, content }) => [id, data?.get(content!.id)])), [media, data]);
}

function indexStatusQuery(workspaceId: string, repositoryId: string, contentIds: readonly string[]) {
  return queryOptions({
    queryKey: queryKeys.indexStatus(workspaceId, repositoryId, contentIds),
    queryFn: async ({ signal }): Promise<ReadonlyMap<string, string>> => {
      const statuses = new Map<string, string>();
      for (let at = 0; at < contentIds.length; at += askedAtOnce) {
        const asked = contentIds.slice(at, at + askedAtOnce);
        const answer = await contextClient.getIndexStatus(
          { workspaceId, repositoryId, contentIds: asked },
          { signal },
        );
        for (const { sourceVersionId, status } of answer.indexes) statuses.set(sourceVersionId, status);
      }
      return statuses;
    },
    enabled: contentIds.length > 0,
    staleTime: freshMs,
    structuralSharing: false,
    retry: false,
    refetchInterval: ({ state: { data, dataUpdateCount } }) => {
      if (!data || dataUpdateCount >= mostChecks) return false;
      const isUnderWay = [...data.values()].some((status) => status === "queued" || status === "indexing");
      return isUnderWay || data.size < contentIds.length ? checkMs : false;
    },
  });
}
