import { randomUUID } from "node:crypto";
import type { Cloud } from "./cloud.ts";
import type { OrganizationRecord, WorkspaceRecord } from "./state.ts";

/** Every organization begins with one workspace of the same name. */
export function addWorkspace(cloud: Cloud, organization: OrganizationRecord): WorkspaceRecord {
  const workspace: WorkspaceRecord = {
    id: randomUUID(),
    organizationId: organization.id,
    name: organization.name,
    imageId: "",
    agentName: "Zumo",
    agentAvatar: "zumo",
    agentColor: "",
    excluded: [],
  };
  cloud.state.workspaces.push(workspace);
  return workspace;
}
