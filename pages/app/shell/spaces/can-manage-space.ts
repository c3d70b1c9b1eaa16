import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useIsWorkspaceAdmin, useUserId } from "~/pages/base/people.ts";

/** Whoever made a Space may manage it, and so may whoever runs the organization. */
export function useCanManageSpace(workspaceId: string, { createdBy }: Pick<Space, "createdBy">): boolean {
  const isAdmin = useIsWorkspaceAdmin(workspaceId);
  const userId = useUserId();
  return isAdmin || createdBy === userId;
}
