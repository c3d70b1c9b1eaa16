import { queryOptions } from "@tanstack/react-query";
import { connectionClient } from "~/pages/api/clients/connection.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";

/** The outside apps that tasks can use, with the person's own connections to them. */
export function connectionProvidersQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.connections(organizationId),
    queryFn: ({ signal }) => connectionClient.listProviders({ organizationId }, { signal }),
    retry: false,
  });
}
