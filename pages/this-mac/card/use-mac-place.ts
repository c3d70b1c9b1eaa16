/*
 * Names the organization that the Mac belongs to and the one that the session is in, by joining
 * three queries on their ids. Each of them may still lack data, so every field has a fallback and
 * is a string from the first render on.
 */
import { useQuery } from "@tanstack/react-query";
import type { LocalComputer } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { organizationsQuery, sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import type { MacPlace } from "./mac-situation.ts";

export function useMacPlace(mac: LocalComputer | undefined): MacPlace & { readonly organizationId: string } {
  const { data: session } = useQuery(sessionQuery);
  const { data: organizations } = useQuery(organizationsQuery);
  const { data: workspaces } = useQuery(workspacesQuery);
  const nameOf = (id: string | undefined) => organizations?.organizations.find((one) => one.id === id)?.name;
  const workspace = workspaces?.workspaces.find(({ id }) => id === mac?.workspaceId);
  const organizationId = session?.activeOrganizationId ?? "";
  // An empty name falls through like a missing one. If the Mac's workspace isn't in the list, the
  // name that the Mac itself carries stands in.
  return {
    home: nameOf(workspace?.organizationId) || mac?.workspaceName || "",
    here: nameOf(organizationId) || "this organization",
    activeWorkspaceId: session?.activeWorkspaceId ?? "",
    organizationId,
  };
}
