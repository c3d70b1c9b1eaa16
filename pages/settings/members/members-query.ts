/*
 * Defines the query for an organization's members and invitations in one place, so that readers
 * and refreshers share its key.
 */
import { queryOptions } from "@tanstack/react-query";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";

export function membersQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.organizationPeople(organizationId),
    // Passing the signal on lets a cancelled query abort its request.
    queryFn: ({ signal }) => organizationClient.listMembers({ organizationId }, { signal }),
  });
}
