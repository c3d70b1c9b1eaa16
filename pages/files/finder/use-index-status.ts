import { type QueryClient, queryOptions, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { contextClient } from "~/pages/api/clients/context.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";

const askedAtOnce = 100;
const checkMs = 5000;
const mostChecks = 120;
const freshMs = 30_000;
const done: ReadonlySet<string> = new Set(["ready", "excluded"]);
const underWay: ReadonlySet<string | undefined> = new Set([undefined, "queued", "indexing"]);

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
    queryFn: async ({ client, signal }): Promise<ReadonlyMap<string, string>> => {
      const statuses = doneStatuses(client, workspaceId, repositoryId);
      const open = contentIds.filter((id) => !statuses.has(id));
      for (let at = 0; at < open.length; at += askedAtOnce) {
        const asked = open.slice(at, at + askedAtOnce);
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
      return contentIds.some((id) => underWay.has(data.get(id))) ? checkMs : false;
    },
  });
}

/** What no later answer will change. A long folder comes in pieces, and each piece asks only for its own. */
function doneStatuses(cache: QueryClient, workspaceId: string, repositoryId: string): Map<string, string> {
  const queryKey = queryKeys.indexStatus(workspaceId, repositoryId);
  const answers = cache.getQueriesData<ReadonlyMap<string, string>>({ queryKey });
  return new Map(answers.flatMap(([, known]) => [...(known ?? [])].filter(([, status]) => done.has(status))));
}
