import { Code, type HandlerContext } from "@connectrpc/connect";
import { addBotFiles } from "../bot-files.ts";
import { type WorkspaceCaller, workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { openRepository } from "../files/repositories.ts";
import type { WorkspaceRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { openSpaces } from "../spaces.ts";
import type { Thread } from "./thread.ts";

/** The threads of a workspace that a person may see: their own, and those of their Spaces. */
export function threadsOf(cloud: Cloud, { person, workspace }: WorkspaceCaller): readonly Thread[] {
  const spaceIds = new Set(openSpaces(cloud, workspace.id, person.id).map((one) => one.id));
  return cloud.threads
    .all()
    .filter(({ workspaceId, personId, view }) =>
      workspaceId === workspace.id && view.session.spaceId
        ? spaceIds.has(view.session.spaceId)
        : workspaceId === workspace.id && personId === person.id,
    );
}

/** The chat that a person has with the agent by themselves, once it was begun. */
export function ownChat(cloud: Cloud, workspaceId: string, personId: string): Thread | undefined {
  return cloud.threads
    .all()
    .find((one) => one.workspaceId === workspaceId && one.personId === personId && one.view.session.main);
}

/** The same chat, begun with its files when it is new. */
export function openOwnChat(cloud: Cloud, workspace: WorkspaceRecord, personId: string): Thread {
  const known = ownChat(cloud, workspace.id, personId);
  if (known) return known;
  openRepository(cloud, workspace.id, "personal", personId);
  addBotFiles(cloud, workspace, personId);
  return cloud.threads.add({ workspaceId: workspace.id, personId }, { main: true });
}

/** The thread that a call names, when its caller may see it. */
export function threadFor(
  cloud: Cloud,
  context: HandlerContext,
  workspaceId: string,
  sessionId: string,
): Thread {
  const { person } = workspaceMemberOf(cloud, context, workspaceId);
  const thread = cloud.threads.find(sessionId);
  const spaceId = thread?.view.session.spaceId;
  const isOpen = spaceId
    ? openSpaces(cloud, workspaceId, person.id).some((one) => one.id === spaceId)
    : thread?.personId === person.id;
  if (!thread || thread.workspaceId !== workspaceId || !isOpen)
    throw refusal(Code.NotFound, "This conversation isn’t available.");
  return thread;
}
