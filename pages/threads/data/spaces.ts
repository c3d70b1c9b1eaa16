/*
 * Keeps the lists of Spaces and repositories in the query cache and turns them into what a view
 * can show. useSpaces first learns whether the organization has Spaces at all, then loads page
 * after page; useReadableSpaces narrows its result to the repositories that the person may read.
 * After a change, refreshSpaces invalidates both lists and may repeat that until a new Space turns
 * up, which it looks for in the cache entry that spacesQuery names.
 */
import { infiniteQueryOptions, queryOptions, useInfiniteQuery, useQuery } from "@tanstack/react-query";
import type { QueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { RepositoryRole } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { repositoryClient } from "~/pages/api/clients/repository.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { wait } from "~/pages/api/wait.ts";
import { compareNames } from "~/pages/base/compare-names.ts";
import { useHasSpacesQuery } from "~/pages/base/organization-flags.ts";

const pageSize = 50;
const refetchMs = 30_000;

export function spacesQuery(workspaceId: string) {
  return infiniteQueryOptions({
    queryKey: queryKeys.spaces(workspaceId),
    queryFn: ({ pageParam, signal }) =>
      spaceClient.listSpaces({ workspaceId, pageToken: pageParam, pageSize }, { signal }),
    initialPageParam: "",
    // The last page carries an empty token; undefined is what tells the query that no page
    // follows.
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    enabled: workspaceId !== "",
    staleTime: refetchMs,
    retry: false,
  });
}

export interface SpaceList {
  readonly list: readonly Space[];
  readonly pending: boolean;
  readonly failed: boolean;
  readonly retry: () => void;
  readonly retrying: boolean;
}

const noSpaces: readonly Space[] = [];

/** Every Space of the workspace: further pages are fetched as soon as the last one is there. */
export function useSpaces(workspaceId: string, poll = false): SpaceList {
  const organization = useHasSpacesQuery();
  const hasSpaces = organization.data;
  const enabled = hasSpaces === true && workspaceId !== "";
  const query = useInfiniteQuery({
    ...spacesQuery(workspaceId),
    enabled,
    refetchInterval: poll ? refetchMs : false,
  });
  const { data, hasNextPage, isFetching, isError, fetchNextPage } = query;

  // After a failed page this stays false until a reading succeeds; otherwise the same page would
  // be asked for without end. It also waits for a running fetch, which fetchNextPage would cancel.
  const isNextDue = enabled && hasNextPage && !isFetching && !isError;
  useEffect(() => {
    if (isNextDue) void fetchNextPage();
  }, [isNextDue, fetchNextPage]);

  const list = useMemo(
    () => (enabled && data ? data.pages.flatMap(({ spaces }) => spaces) : noSpaces),
    [enabled, data],
  );
  // The reading that stands in the way: the organization until it has answered, then the Spaces.
  // Errors and retries refer to it.
  const missing = hasSpaces === undefined ? organization : query;
  // Each new attempt begins without an error. What failed before holds until one has led to something.
  const failed = isError || (!missing.data && missing.errorUpdateCount > 0);
  // An unknown flag counts as expected, so the list is pending or failed then, not plainly empty.
  const isExpected = workspaceId !== "" && hasSpaces !== false;
  return {
    list,
    pending: isExpected && !failed && (!data || hasNextPage),
    failed: isExpected && failed,
    retry: () => void missing.refetch(),
    retrying: missing.isFetching,
  };
}

interface ReadableSpaces extends SpaceList {
  /** The organization has a shared Library. */
  readonly library: boolean;
  /** It isn't known at all which repositories there are. */
  readonly repositoriesFailed: boolean;
}

/** The Spaces whose files the person may read, by name. */
export function useReadableSpaces(workspaceId: string): ReadableSpaces {
  const spaces = useSpaces(workspaceId);
  const repositories = useQuery(repositoriesQuery(workspaceId));
  const readable = useMemo(() => {
    // A repository without a ref becomes an empty id, which matches nothing because the filter
    // below drops Spaces without a repositoryId.
    const ids = new Set(
      repositories.data
        ?.filter(({ role }) => role >= RepositoryRole.READER)
        .map(({ ref }) => ref?.repoId ?? ""),
    );
    return spaces.list
      .filter(({ repositoryId }) => repositoryId && ids.has(repositoryId))
      .toSorted((one, other) => compareNames(one.name, other.name));
  }, [spaces.list, repositories.data]);
  const failed = spaces.failed || repositories.isError;
  // A disabled query is pending for good, so without a workspace the repositories don't count as
  // awaited. repositoriesFailed is narrower than failed: it needs a reading that failed with no
  // earlier data to fall back on.
  return {
    list: readable,
    library: repositories.data?.some(({ labels }) => labels.includes("library")) ?? false,
    pending: !failed && (spaces.pending || (workspaceId !== "" && repositories.isPending)),
    failed,
    repositoriesFailed: repositories.isLoadingError,
    retry: () => {
      spaces.retry();
      void repositories.refetch();
    },
    retrying: spaces.retrying || repositories.isFetching,
  };
}

function repositoriesQuery(workspaceId: string) {
  return queryOptions({
    queryKey: queryKeys.zmfsRepositories(workspaceId),
    queryFn: async ({ signal }) =>
      (await repositoryClient.listRepositories({ workspaceId }, { signal })).repositories,
    enabled: workspaceId !== "",
    refetchInterval: refetchMs,
    retry: false,
  });
}

/** How long the list may take until it has a Space that was just made. */
const listedWithinMs = [250, 500, 1000, 2000];

/** Reads anew which Spaces there are, down to their files; when one was just made, until it is among them. */
export async function refreshSpaces(cache: QueryClient, workspaceId: string, madeId = ""): Promise<void> {
  const { spaces, zmfsRepositories } = queryKeys;
  // invalidateQueries resolves even when a fetch fails, so a failed reading doesn't end the loop
  // below by throwing.
  const read = () =>
    Promise.all(
      [spaces, zmfsRepositories].map((keyOf) => cache.invalidateQueries({ queryKey: keyOf(workspaceId) })),
    );
  await read();
  // Up to four more readings, 250, 750, 1750 and 3750 ms after the first one if the fetches take
  // no time. Without a madeId one reading is enough.
  for (const waitMs of madeId ? listedWithinMs : []) {
    // A list with further pages, or none at all, can't prove that the Space is missing, so waiting
    // for it ends there.
    const isWhole = cachedPages(cache, workspaceId).at(-1)?.nextPageToken === "";
    if (!isWhole || hasCachedSpace(cache, workspaceId, madeId)) return;
    // oxlint-disable-next-line no-await-in-loop -- each reading shows whether another is needed
    await wait(waitMs).then(read);
  }
}

export function hasCachedSpace(cache: QueryClient, workspaceId: string, spaceId: string): boolean {
  return cachedPages(cache, workspaceId).some(({ spaces }) => spaces.some(({ id }) => id === spaceId));
}

function cachedPages(cache: QueryClient, workspaceId: string) {
  return cache.getQueryData(spacesQuery(workspaceId).queryKey)?.pages ?? [];
}
