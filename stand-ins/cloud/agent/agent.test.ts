import { expect, test } from "vitest";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { type Chat, openChat } from "../testing/chat.ts";
import { testCloud } from "../testing/cloud.ts";

const cloud = testCloud();
const workspaceId = sampleWorkspaces[0].id;

/** Allows everything and picks the first option, as long as the agent asks. */
async function agreeable(chat: Chat): Promise<void> {
  for (;;) {
    const { questions, approvals } = chat.view();
    const asked = [...questions, ...approvals].map((one) => one.id);
    for (const { id, options } of questions)
      await chat.sessions.answerQuestion({ workspaceId, questionId: id, answer: options[0] });
    for (const { id } of approvals)
      await chat.sessions.decideApproval({ workspaceId, approvalId: id, approve: true });
    const isEnded = () => chat.view().session?.turn?.state === "terminal";
    await chat.until(
      () =>
        isEnded() ||
        [...chat.view().questions, ...chat.view().approvals].some((one) => !asked.includes(one.id)),
    );
    if (isEnded()) return;
  }
}

test("all that the agent can do comes to its end, and every call has its result", async () => {
  const chat = await openChat(cloud.origin);
  const outcomes: Record<string, string> = {};
  const messages = [
    "Good morning",
    "Can you help me sell cups?",
    "Ask me with sketches",
    "Ask me with prices",
    "Ask me with pictures",
    "Ask me with sounds",
    "Ask me again, with sketches",
    "Write a skill",
    "Please ask for every permission",
    "Write a jingle",
    "Cut the opening",
    "Render the film",
    "Tidy Brief.md",
    "Put a team on it",
    "Have a fresh look",
    "Take every step",
    "Do some research",
    "Remember that I like blue",
    "Offer me a bigger plan",
    "We are out of credits",
    "Fail with storage_full",
  ];
  for (const message of messages) {
    await chat.send(message);
    await chat.until(() => chat.texts().some((text) => text === `user: ${message}`));
    await agreeable(chat);
    await chat.answered();
    const { turn } = chat.view().session!;
    outcomes[message] = turn!.failureCode || turn!.outcome;
  }
  expect(outcomes).toEqual({
    ...Object.fromEntries(messages.map((message) => [message, "completed"])),
    "We are out of credits": "insufficient_funds",
    "Fail with storage_full": "storage_full",
  });

  const calls = chat.entries.flatMap(({ body }) =>
    body.case === "message" ? body.value.toolCalls.map((call) => call.id) : [],
  );
  const results = chat.entries.flatMap(({ body }) => (body.case === "toolResult" ? [body.value.callId] : []));
  expect(results.toSorted()).toEqual(calls.toSorted());
  expect(chat.view()).toMatchObject({ questions: [], approvals: [], submissions: [] });
  chat.leave();
});
