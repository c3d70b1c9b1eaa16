import { randomUUID } from "node:crypto";
import type { Thread } from "./agent/thread.ts";
import { sessionsTopic } from "./agent/threads.ts";
import type { Cloud } from "./cloud.ts";
import { openRepository } from "./files/repositories.ts";
import type { PersonRecord, SpaceRecord } from "./records.ts";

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
): { readonly space: SpaceRecord; readonly chat: Thread } {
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
  const place = { workspaceId: space.workspaceId, personId: "" };
  return { space, chat: cloud.threads.add(place, { main: true, spaceId: space.id }) };
}

export function setMembers(cloud: Cloud, space: SpaceRecord, memberIds: readonly string[]): void {
  space.memberIds = [...memberIds];
  openRepository(cloud, space.workspaceId, "space", space.id).memberIds = [...memberIds];
  cloud.changed(sessionsTopic(space.workspaceId));
}

/** Lets a new member of the organization into the Spaces they were invited to. */
export function joinSpaces(
  cloud: Cloud,
  organizationId: string,
  { id, email }: Pick<PersonRecord, "id" | "email">,
): void {
  for (const space of spacesIn(cloud, organizationId)) {
    if (!space.invitations.some((one) => one.email === email && one.expiresAt > cloud.now())) continue;
    space.invitations = space.invitations.filter((one) => one.email !== email);
    setMembers(cloud, space, [...space.memberIds, id]);
  }
}

/** Takes somebody out of all Spaces of an organization. */
export function leaveSpaces(cloud: Cloud, organizationId: string, personId: string): void {
  for (const space of spacesIn(cloud, organizationId))
    if (space.memberIds.includes(personId)) leaveSpace(cloud, space, personId);
}

/** Without people a Space is archived. */
export function leaveSpace(cloud: Cloud, space: SpaceRecord, personId: string): void {
  const left = space.memberIds.filter((id) => id !== personId);
  space.archived ||= left.length === 0;
  setMembers(cloud, space, left);
}

function spacesIn({ state }: Cloud, organizationId: string): readonly SpaceRecord[] {
  const workspaceIds = state.workspaces
    .filter((one) => one.organizationId === organizationId)
    .map((one) => one.id);
  return state.spaces.filter((one) => !one.archived && workspaceIds.includes(one.workspaceId));
}
