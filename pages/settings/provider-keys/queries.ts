import { queryOptions } from "@tanstack/react-query";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";

/** The model providers that an organization may have a key of its own for. */
export function modelProvidersQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.providers(organizationId),
    queryFn: ({ signal }) => organizationClient.listProviders({ organizationId }, { signal }),
    retry: false,
  });
}

/** What is known of the organization's keys, in the order in which the service tries them. */
export function providerKeysQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.providerKeys(organizationId),
    queryFn: ({ signal }) => organizationClient.listProviderKeys({ organizationId }, { signal }),
    retry: false,
  });
}
