import type { ListOrganizationsResponse } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";

interface Arrival {
  readonly listed: Pick<ListOrganizationsResponse, "organizations" | "invitations"> | undefined;
  readonly workspaces: readonly Workspace[];
  /** The person came from inside the app. */
  readonly isChoosing: boolean;
  /** A link that connects another app to the account brought them. */
  readonly isConnecting: boolean;
  /** The page tells them of an organization that they can't join or open any more. */
  readonly hasNews: boolean;
}

/** Where whoever has nothing to choose is led at once: to the link that brought them, or into a workspace. */
export function entryWithoutChoice(arrival: Arrival): "link" | Workspace | undefined {
  const { listed, workspaces, isChoosing, isConnecting, hasNews } = arrival;
  if (!listed || listed.invitations.length > 0) return undefined;
  if (isConnecting) return "link";
  const [only, ...others] = listed.organizations;
  if (!only || others.length > 0 || isChoosing || hasNews) return undefined;
  return workspaces.find(({ organizationId }) => organizationId === only.id);
}
