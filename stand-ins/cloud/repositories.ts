import type { Cloud } from "./cloud.ts";
import type { RepositoryRecord } from "./state.ts";

/** The repository of a workspace's place, if it was set up already. */
export function repositoryOf(
  cloud: Cloud,
  workspaceId: string,
  kind: RepositoryRecord["kind"],
  ownerId = "",
): RepositoryRecord | undefined {
  return cloud.state.repositories.find(
    (one) => one.workspaceId === workspaceId && one.kind === kind && one.ownerId === ownerId,
  );
}
