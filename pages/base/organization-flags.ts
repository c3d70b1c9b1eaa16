import { useQuery } from "@tanstack/react-query";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";

/** The active organization has Spaces; false until that is known. */
export function useHasSpaces(): boolean {
  const { data: active = "" } = useQuery({
    ...sessionQuery,
    select: ({ user, activeOrganizationId }) => (user ? activeOrganizationId : ""),
  });
  const { data: hasSpaces = false } = useQuery({
    ...organizationsQuery,
    enabled: active !== "",
    select: ({ organizations }) => organizations.some(({ id, spaces }) => id === active && spaces),
  });
  return hasSpaces;
}
