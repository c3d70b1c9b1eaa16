/*
 * Loads a place's deleted entries page by page and turns them into deletions, one for each
 * revision. Every page that arrives makes the next one due, and the effect fetches it until no
 * token is left. Until then `deletions` is undefined, so callers do not take part of the list for
 * the whole.
 */
import { useInfiniteQuery } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { versionClient } from "~/pages/api/clients/version.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { groupBy } from "~/pages/base/group-by.ts";
import { dateOf } from "~/pages/base/nanoseconds.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { type DeletedGroup, groupDeletedEntries } from "./deleted-groups.ts";

/** What was deleted together. */
interface Deletion {
  readonly revisionId: string;
  readonly at: Date;
  readonly items: readonly DeletedGroup[];
}

const listedAtOnce = 500;

/** All that the service still keeps of a place's deleted files, the newest first; nothing before all is loaded. */
export function useRecentlyDeleted({ repository, branchId }: RepositorySource, enabled: boolean) {
  const query = useInfiniteQuery({
    queryKey: queryKeys.recentlyDeleted(repository.repoId, branchId),
    queryFn: ({ pageParam: pageToken, signal }) =>
      versionClient.listDeleted({ repository, branchId, pageSize: listedAtOnce, pageToken }, { signal }),
    initialPageParam: "",
    // An empty token becomes undefined, which tells the query that no page follows.
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    enabled,
  });
  const { data, hasNextPage, isFetching, isError, fetchNextPage } = query;
  // Stopping on an error keeps a failing page from being requested in a loop; the caller's
  // `refetch` starts the loading again.
  const isNextDue = enabled && hasNextPage && !isFetching && !isError;
  useEffect(() => {
    if (isNextDue) void fetchNextPage();
  }, [isNextDue, fetchNextPage]);
  const deletions = useMemo(
    () => (data && !hasNextPage ? deletionsOf(data.pages.flatMap(({ entries }) => entries)) : undefined),
    [data, hasNextPage],
  );
  return { deletions, error: query.error, refetch: query.refetch, isFetching };
}

function deletionsOf(entries: Parameters<typeof groupDeletedEntries>[0]): readonly Deletion[] {
  // The revision of its root places an item, so its entries stay together.
  return [...groupBy(groupDeletedEntries(entries), ({ root }) => root.revisionId)]
    .map(([revisionId, items]) => {
      const times = items.flatMap((item) => item.entries.map(({ deletedAtNs }) => deletedAtNs));
      // Without a start value, `reduce` throws on an empty list, so each item group needs at least
      // one entry. The times are compared by hand because `Math.max` does not take bigints.
      const latest = times.reduce((one, other) => (one > other ? one : other));
      return { revisionId, at: dateOf(latest), items };
    })
    .toSorted((one, other) => other.at.getTime() - one.at.getTime());
}
