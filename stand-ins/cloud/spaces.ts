import { randomUUID } from "node:crypto";
import { sessionsTopic } from "./agent/threads.ts";
import type { Cloud } from "./cloud.ts";
import { openRepository } from "./files/repositories.ts";
import type { SpaceRecord } from "./state.ts";

/** The Spaces of a workspace that a person is in, in the order they were made. */
export function openSpaces(cloud: Cloud, workspaceId: string, personId: string): readonly SpaceRecord[] {
  return cloud.state.spaces.filter(
    (one) => one.workspaceId === workspaceId && !one.archived && one.memberIds.includes(personId),
  );
}

/** Makes a Space with its files and its chat. */
export function addSpace(
  cloud: Cloud,
  facts: Pick<SpaceRecord, "workspaceId" | "idempotencyKey" | "createdBy" | "name">,
  memberIds: readonly string[],
): SpaceRecord {
  const space: SpaceRecord = {
    ...facts,
    id: randomUUID(),
    purpose: "",
    memberIds: [],
    invitations: [],
    archived: false,
  };
  cloud.state.spaces.push(space);
  setMembers(cloud, space, memberIds);
  cloud.threads.add({ workspaceId: space.workspaceId, personId: "" }, { main: true, spaceId: space.id });
  return space;
}

export function setMembers(cloud: Cloud, space: SpaceRecord, memberIds: readonly string[]): void {
  space.memberIds = [...memberIds];
  openRepository(cloud, space.workspaceId, "space", space.id).memberIds = [...memberIds];
  cloud.changed(sessionsTopic(space.workspaceId));
}
