import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { ownChat } from "../agent/access.ts";
import { scripts } from "../agent/scripts/table.ts";
import type { Thread } from "../agent/thread.ts";
import type { Cloud } from "../cloud.ts";
import { type Page, send } from "../page.ts";

interface Load {
  /** Whose chat grows; the first sample person's when left out. */
  readonly email?: string;
  readonly workspaceId?: string;
  /** The name of a Space whose chat grows in place of the person's own. */
  readonly space?: string;
  /** The title of a task of that chat whose log grows instead. */
  readonly task?: string;
  /** Ended tasks to add. */
  readonly sessions?: number;
  /** Messages to add to the chat, by turns the person's and the agent's. */
  readonly messages?: number;
}

const minuteMs = 60_000;

/**
 * What only development and tests use of the conversations:
 * - GET /dev/agent tells what the agent does for which words.
 * - POST /dev/sessions fills a chat, to try out how the app copes: see `Load`.
 */
export function sessionPages(cloud: Cloud): Page {
  return async ({ method, url, body }, response) => {
    if (url.pathname === "/dev/agent") {
      const lines = scripts.map(({ words, does }) => `${words.source.replaceAll("\\b", "")}\n    ${does}`);
      const notes =
        "Notes on the files that come along\n    Looks at each noted place and says what it will change.";
      return send(response, 200, "text/plain", [notes, ...lines].join("\n"));
    }
    if (url.pathname !== "/dev/sessions" || method !== "POST") return false;
    const load = JSON.parse((await body()).toString()) as Load;
    const personId = cloud.state.people.find(
      (one) => one.email === (load.email ?? samplePeople[0].email),
    )?.id;
    if (!personId) return send(response, 400, "application/json", '{"error":"Nobody has this address."}');
    const workspaceId = load.workspaceId ?? sampleWorkspaces[0].id;
    const chat =
      (load.space ? chatOfSpace(cloud, load.space) : ownChat(cloud, workspaceId, personId)) ??
      cloud.threads.add({ workspaceId, personId }, { main: true });
    const grows = load.task ? taskOf(cloud, chat, load.task) : chat;
    if (!grows) return send(response, 400, "application/json", '{"error":"No task has this title."}');
    addMessages(cloud, grows, load.messages ?? 0);
    addTasks(cloud, chat, load.sessions ?? 0);
    return send(response, 200, "application/json", JSON.stringify({ sessionId: grows.id }));
  };
}

function chatOfSpace({ state, threads }: Cloud, name: string): Thread | undefined {
  const spaceId = state.spaces.find((one) => one.name === name)?.id;
  return threads.all().find(({ view: { session } }) => session.main && session.spaceId === spaceId);
}

function taskOf({ threads }: Cloud, chat: Thread, title: string): Thread | undefined {
  return threads
    .all()
    .find(({ view: { session } }) => session.parentSessionId === chat.id && session.title === title);
}

function addMessages(cloud: Cloud, chat: Thread, count: number): void {
  const start = cloud.now() - count * minuteMs;
  let turnId = "";
  for (let number = 1; number <= count; number += 1) {
    const isPerson = number % 2 === 1;
    if (isPerson) turnId = randomUUID();
    const text = isPerson
      ? `Note ${number}: how does the ${number % 3 === 0 ? "glaze" : "light"} look now?`
      : `Better than before. Take ${number / 2} has **softer edges**, and the cup stands where the eye lands first.`;
    const value = { messageId: randomUUID(), role: isPerson ? "user" : "agent", text };
    chat.log.append({
      turnId,
      createdAt: timestampFromMs(start + number * minuteMs),
      body: { case: "message", value },
    });
  }
  cloud.threads.changed(chat);
  // Whoever follows the chat comes back for them.
  cloud.threads.interrupt(chat);
}

function addTasks(cloud: Cloud, chat: Thread, count: number): void {
  const { spaceId, depth } = chat.view.session;
  for (let number = 1; number <= count; number += 1) {
    const createdAt = timestampFromMs(cloud.now() - (count - number) * minuteMs);
    cloud.threads.add(chat, {
      title: `Take ${number}`,
      spaceId,
      createdAt,
      parentSessionId: chat.id,
      depth: depth + 1,
      turn: create(TurnSchema, {
        id: randomUUID(),
        state: "terminal",
        outcome: "completed",
        createdAt,
        finishedAt: createdAt,
      }),
    });
  }
}
