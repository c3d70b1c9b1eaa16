import type { Cloud } from "../cloud.ts";
import { shortened } from "../first-letters.ts";
import { isLookingAt, moveNotifications, notify } from "../inbox.ts";
import type { Thread } from "./thread.ts";

interface News {
  readonly kind: "question" | "approval" | "budget_ask" | "agent_reply";
  readonly body: string;
  /** The question or the approval. */
  readonly subjectId?: string;
  readonly decideInChat?: boolean;
}

const bodyLength = 160;

/** Tells everybody in a thread that the agent asks or has answered. */
export function tellPeople(cloud: Cloud, thread: Thread, news: News): void {
  const { kind, subjectId = "", decideInChat = false } = news;
  const { title, spaceId } = thread.view.session;
  const space = cloud.state.spaces.find((one) => one.id === spaceId);
  const agentName = cloud.state.workspaces.find((one) => one.id === thread.workspaceId)?.agentName ?? "Zumo";
  const chat = chatOf(cloud, thread);
  const isReply = kind === "agent_reply";
  const isReadBy = (personId: string): boolean =>
    isReply && cloud.state.devices.some((one) => one.personId === personId && isLookingAt(one, chat.id));
  for (const personId of space?.memberIds ?? [thread.personId]) {
    // Only the newest answer of a chat counts.
    if (isReply)
      moveNotifications(
        cloud,
        "resolved",
        (one) => one.kind === kind && one.sessionId === thread.id && one.personId === personId,
      );
    notify(cloud, personId, {
      kind,
      title: title || (space ? `${agentName} in ${space.name}` : agentName),
      body: plainText(news.body),
      link: linkTo(chat, thread, isReply ? "" : `?${kind === "question" ? kind : "approval"}=${subjectId}`),
      badge: !isReply,
      // What a task asks shows in its chat, where no banner is needed.
      sessionId: chat.id,
      workspaceId: thread.workspaceId,
      subjectId,
      state: isReadBy(personId) ? "read" : "unread",
      fields: decideInChat ? { decide_in_chat: "true" } : {},
    });
  }
}

function linkTo(chat: Thread, thread: Thread, query: string): string {
  const task = chat === thread ? "" : `/task/${thread.id}`;
  return `zumo://w/${thread.workspaceId}/chat/${chat.id}${task}${query}`;
}

/** The chat that a task was started from, however many tasks lie between. */
export function chatOf(cloud: Cloud, thread: Thread): Thread {
  const parent = cloud.threads.find(thread.view.session.parentSessionId);
  return parent ? chatOf(cloud, parent) : thread;
}

/** Markdown as one line of plain words. */
function plainText(markdown: string): string {
  const text = markdown
    .replace(/```[^]*?```/g, " ")
    .replace(/!?\[([^\]]*)\]\([^)]*\)/g, "$1")
    .replace(/^\s*(?:#+|[-*>]|\d+\.|\|.*)\s*/gm, "")
    .replace(/[*_`]/g, "")
    .replace(/\s+/g, " ")
    .trim();
  return shortened(text, bodyLength);
}
