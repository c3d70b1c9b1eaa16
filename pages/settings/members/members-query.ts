import { queryOptions } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";

export function membersQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.organizationPeople(organizationId),
    queryFn: ({ signal }) => organizationClient.listMembers({ organizationId }, { signal }),
  });
}
