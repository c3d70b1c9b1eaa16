import { workspacesOf } from "./caller.ts";
import type { Cloud } from "./cloud.ts";
import type { ComputerRecord } from "./records.ts";

/** Whether a Mac works for its workspace: until an admin takes it out, or its owner has left. */
export function isEnrolled(cloud: Cloud, { workspaceId, ownerId, isRemoved }: ComputerRecord): boolean {
  return !isRemoved && workspacesOf(cloud, ownerId).some(({ id }) => id === workspaceId);
}
