import { useQuery } from "@tanstack/react-query";
import { sessionQuery } from "~/pages/api/queries.ts";

/** Empty while nobody is signed in or no organization is selected. */
export function useActiveOrganizationId(): string {
  return useQuery({ ...sessionQuery, select: ({ activeOrganizationId }) => activeOrganizationId }).data ?? "";
}

/** Empty while nobody is signed in or no workspace is selected. */
export function useActiveWorkspaceId(): string {
  return useQuery({ ...sessionQuery, select: ({ activeWorkspaceId }) => activeWorkspaceId }).data ?? "";
}
