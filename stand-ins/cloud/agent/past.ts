/*
 * Plays the sample conversations through the real agent with the clock set back. `livePast` takes
 * the messages of all chats one after another, and `converse` returns only when the agent is done
 * with one. They can't overlap, because they share the one clock.
 */
import { randomUUID } from "node:crypto";
import { create, fromJson } from "@bufbuild/protobuf";
import { ValueSchema } from "@bufbuild/protobuf/wkt";
import { SubmissionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sampleChats } from "~/packages/samples/chats.ts";
import type { Clock } from "../clock.ts";
import type { Cloud } from "../cloud.ts";
import { moveNotifications } from "../inbox.ts";
import { openOwnChat } from "./access.ts";
import { type Agent, isBusy } from "./agent.ts";
import { closeApproval, closeQuestion } from "./asks.ts";
import type { Thread } from "./thread.ts";
import { threadTopic } from "./threads.ts";

type Message = (typeof sampleChats)[number]["messages"][number];

const minuteMs = 60_000;
const lookAgainMs = 100;

/** Lets the sample people write to their agent at the times they did, so that their chats, tasks and files are real. */
export async function livePast(cloud: Cloud, clock: Clock, agent: Agent): Promise<void> {
  // Read before the clock is first set, since all the times below are counted back from it.
  const present = clock.now();
  // Oldest first across all chats, so the clock moves only forward from message to message.
  const messages = sampleChats
    .flatMap((chat) => chat.messages.map((message) => ({ ...chat, message })))
    .toSorted((one, other) => other.message.minutesAgo - one.message.minutesAgo);
  for (const { workspaceId, personId, message } of messages) {
    clock.set(present - message.minutesAgo * minuteMs);
    const workspace = cloud.state.workspaces.find((one) => one.id === workspaceId)!;
    await converse(cloud, agent, openOwnChat(cloud, workspace, personId), message);
  }
  clock.set();
  // Whatever the replay notified people of counts as read.
  moveNotifications(cloud, "read", () => true);
}

/** Sends a message, and gives the agent what it asks for until it has answered. */
async function converse(cloud: Cloud, agent: Agent, chat: Thread, { text, answer, page, value }: Message) {
  const { threads, changes } = cloud;
  const submission = create(SubmissionSchema, {
    id: randomUUID(),
    requestId: randomUUID(),
    text,
    author: chat.personId,
    ui: page,
    ...(value && { value: fromJson(ValueSchema, { ...value }) }),
  });
  threads.update(chat, { submissions: [submission] });
  agent.wake(chat);
  // Both are checked because a message may still be waiting while no turn is running.
  while (isBusy(chat.view.session.turn) || chat.view.submissions.length > 0) {
    // Counted before anything is closed, so that a change made meanwhile isn't missed by the wait
    // below. That wait is on the chat's topic alone, though its tasks ask too, so it is given a
    // time limit.
    const seen = changes.count(threadTopic(chat));
    for (const thread of [chat, ...threads.tasksOf(chat)]) {
      for (const question of thread.view.questions)
        closeQuestion(cloud, thread, question, answer ? "answered" : "skipped", answer);
      for (const approval of thread.view.approvals) closeApproval(cloud, thread, approval, "approved");
    }
    await changes.next(threadTopic(chat), seen, lookAgainMs, cloud.closing);
  }
}
