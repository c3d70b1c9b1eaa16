import { queryOptions, useQuery } from "@tanstack/react-query";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";

/** Everybody in the workspace's organization. */
export function peopleQuery(workspaceId: string) {
  return queryOptions({
    queryKey: queryKeys.people(workspaceId),
    queryFn: ({ signal }) => workspaceClient.listPeople({ workspaceId }, { signal }),
    enabled: workspaceId !== "",
  });
}

/** The person runs the workspace's organization; false until that is known. */
export function useIsWorkspaceAdmin(workspaceId: string): boolean {
  const userId = useUserId();
  const { data: isAdmin = false } = useQuery({
    ...peopleQuery(workspaceId),
    select: ({ people }) => people.some((one) => one.userId === userId && one.organizationAdmin),
  });
  return isAdmin;
}

/** What the signed-in person is called among friends. */
export function useFirstName(): string {
  const { data } = useQuery({ ...sessionQuery, select: ({ user }) => user?.name ?? "" });
  return data?.trim().split(/\s+/)[0] || "You";
}

/** Whoever is signed in; empty for nobody. */
export function useUserId(): string {
  return useQuery({ ...sessionQuery, select: ({ user }) => user?.id ?? "" }).data ?? "";
}
