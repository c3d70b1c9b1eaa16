import { useInfiniteQuery } from "@tanstack/react-query";
import { computerClient } from "~/pages/api/clients/computer.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";

/** Nothing tells when a computer comes or goes. */
const refreshMs = 15_000;

/** The computers and cloud sizes of an organization, page by page. */
export function useComputers(organizationId: string) {
  return useInfiniteQuery({
    queryKey: queryKeys.computers(organizationId),
    queryFn: ({ pageParam, signal }) =>
      computerClient.listComputers({ organizationId, pageToken: pageParam }, { signal }),
    initialPageParam: "",
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    enabled: organizationId !== "",
    refetchInterval: refreshMs,
    retry: false,
  });
}
