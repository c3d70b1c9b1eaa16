import { skipToken, useQuery } from "@tanstack/react-query";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useActiveOrganizationId } from "./active-ids.ts";

/** The active organization has Spaces; nothing until that is known. */
export function useHasSpaces(): boolean | undefined {
  return useHasSpacesQuery().data;
}

/** The same, for whoever also tells that it couldn't be found out. */
export function useHasSpacesQuery() {
  const { data: active = "" } = useQuery({
    ...sessionQuery,
    select: ({ user, activeOrganizationId }) => (user ? activeOrganizationId : ""),
  });
  return useQuery({
    ...organizationsQuery,
    enabled: active !== "",
    select: ({ organizations }) => organizations.some(({ id, spaces }) => id === active && spaces),
  });
}

/** The person may see the organization's switches, which the window's frame has asked for. */
export function useHasFeatureFlags(): boolean {
  const active = useActiveOrganizationId();
  const { data } = useQuery({ queryKey: queryKeys.features(active), queryFn: skipToken });
  return data !== undefined;
}
