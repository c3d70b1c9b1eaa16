import type { Cloud } from "./cloud.ts";
import type { SpaceRecord } from "./state.ts";

/** The Spaces of a workspace that a person is in, in the order they were made. */
export function openSpaces(cloud: Cloud, workspaceId: string, personId: string): readonly SpaceRecord[] {
  return cloud.state.spaces.filter(
    (one) => one.workspaceId === workspaceId && !one.archived && one.memberIds.includes(personId),
  );
}
