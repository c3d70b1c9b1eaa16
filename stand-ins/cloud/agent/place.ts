import type { Cloud } from "../cloud.ts";
import { openRepository } from "../files/repositories.ts";
import type { RepositoryRecord } from "../records.ts";
import type { Thread } from "./threads.ts";

/** The files that a thread works in. */
export function placeOf(cloud: Cloud, thread: Thread): RepositoryRecord {
  const { spaceId } = thread.view.session;
  return openRepository(
    cloud,
    thread.workspaceId,
    spaceId ? "space" : "personal",
    spaceId || thread.personId,
  );
}

/** The agent writes on behalf of a person. */
export function authorOf(cloud: Cloud, thread: Thread): string {
  const space = cloud.state.spaces.find((one) => one.id === thread.view.session.spaceId);
  return space?.createdBy ?? thread.personId;
}
