import type { Cloud } from "../cloud.ts";
import { contentOf } from "../files/contents.ts";
import { putFile } from "../files/put-file.ts";
import { openRepository } from "../files/repositories.ts";
import { nodeAtPath, treeAt } from "../files/tree.ts";
import type { RepositoryRecord } from "../records.ts";
import type { Thread } from "./thread.ts";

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

interface Worker {
  readonly cloud: Cloud;
  readonly thread: Thread;
}

interface SavedFile {
  readonly repositoryId: string;
  readonly revisionId: string;
  readonly contentId: string;
}

/** Saves a file among those that a thread works in. */
export function saveFile(
  { cloud, thread }: Worker,
  path: string,
  bytes: Uint8Array,
  message?: string,
): SavedFile {
  const repository = placeOf(cloud, thread);
  const author = { personId: authorOf(cloud, thread), message };
  const { contentId } = putFile(cloud, repository, path, bytes, author);
  return { repositoryId: repository.id, revisionId: repository.revisions.at(-1)!.id, contentId };
}

/** The newest content of such a file; nothing when there is none. */
export function readFile({ cloud, thread }: Worker, path: string): Buffer | undefined {
  const repository = placeOf(cloud, thread);
  return contentOf(cloud, nodeAtPath(treeAt(repository), repository.rootId, path));
}
