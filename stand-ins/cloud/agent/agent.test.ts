import { fromJson, type JsonValue } from "@bufbuild/protobuf";
import { ValueSchema } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { sampleIdeas } from "~/pages/files/workbench/ideas.ts";
import { type Chat, openChat } from "../testing/chat.ts";
import { signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";
import { readFile } from "./place.ts";
import { scriptFor } from "./scripts/table.ts";
import { answer } from "./scripts/talk.ts";

/**
 * One cloud serves the whole file: clients reach it through `origin`, while `cloud.cloud` gives
 * direct access to its records.
 */
const cloud = testCloud();
const workspaceId = sampleWorkspaces[0].id;

/** Allows everything and picks the first option, as long as the agent asks. */
async function agreeable(chat: Chat): Promise<void> {
  for (;;) {
    const { questions, approvals } = chat.view();
    // Notes what is open before answering. An answered item may stay in the view for a while, so
    // only an id that isn't in this list counts as a new request.
    const asked = [...questions, ...approvals].map((one) => one.id);
    for (const { id, options } of questions)
      await chat.sessions.answerQuestion({ workspaceId, questionId: id, answer: options[0] });
    for (const { id } of approvals)
      await chat.sessions.decideApproval({ workspaceId, approvalId: id, approve: true });
    const isEnded = () => chat.view().session?.turn?.state === "terminal";
    // Waits for the end of the turn or for the next request, whichever comes first. Waiting for
    // the end alone would hang on an agent that asks a second time.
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
    // Until the new message shows up, the view may still hold the previous turn, whose terminal
    // state would let `agreeable` return at once.
    await chat.until(() => chat.texts().some((text) => text === `user: ${message}`));
    await agreeable(chat);
    await chat.answered();
    const { turn } = chat.view().session!;
    // An empty failure code falls through to the outcome, so one record holds both kinds of
    // ending.
    outcomes[message] = turn!.failureCode || turn!.outcome;
  }
  // The two failures come after the spread and thereby replace the "completed" that it set for the
  // same messages.
  expect(outcomes).toEqual({
    ...Object.fromEntries(messages.map((message) => [message, "completed"])),
    "We are out of credits": "insufficient_funds",
    "Fail with storage_full": "storage_full",
  });

  const calls = chat.entries.flatMap(({ body }) =>
    body.case === "message" ? body.value.toolCalls.map((call) => call.id) : [],
  );
  const results = chat.entries.flatMap(({ body }) => (body.case === "toolResult" ? [body.value.callId] : []));
  // Sorted because results may arrive in another order than their calls. Comparing whole lists
  // also catches a call that was answered twice.
  expect(results.toSorted()).toEqual(calls.toSorted());
  expect(chat.view()).toMatchObject({ questions: [], approvals: [], submissions: [] });
  chat.leave();
});

test("a yes takes up the last offer, once, and what the agent then says it made is there", async () => {
  // Jonas leaves routine work to the agent, credits included.
  const chat = await openChat(cloud.origin, { token: await signIn(cloud.origin, "jonas@tidewater.example") });
  // The server's side of the same chat, needed to read saved files directly.
  const thread = cloud.cloud.threads.find(chat.session.id)!;
  const saved = (path: string) => readFile({ cloud: cloud.cloud, thread }, path);
  const say = async (text: string) => {
    await chat.send(text);
    await chat.answered();
    return chat.texts().at(-1);
  };

  await say("Make three posters");
  const poster = saved("Kiln & Co/Posters/Morning light.png");
  expect(await say("Yes, begin.")).toContain("is done. How it was");
  // The bytes from before the yes are compared with those after it: the path stays the same, so
  // only a changed picture shows that the offer was carried out.
  expect(saved("Kiln & Co/Posters/Morning light.png")).not.toEqual(poster);
  // The offer is used up by now, so a second yes has nothing to refer to and the agent asks back.
  expect(await say("Yes")).toContain("What shall I begin with?");

  await say("Do some research");
  expect(await say("Sure, thanks!")).toContain("Your shot list is ready");
  expect(saved("Kiln & Co/Shot list, eight shots.md")?.toString()).toContain("The empty table");

  await say("Do some research");
  // This begins like a yes but asks for something else, and the request must win over the open
  // offer.
  expect(await say("OK, but render the film first")).toContain("The preview is ready");
  expect(saved("Kiln & Co/Film/Preview.mp4")?.length).toBeGreaterThan(10_000);
  chat.leave();
});

test("from the first word on, a film is made with nothing but a yes", async () => {
  const chat = await openChat(cloud.origin, { token: await signIn(cloud.origin, "priya@tidewater.example") });
  const thread = cloud.cloud.threads.find(chat.session.id)!;
  // Each yes refers to whatever the agent offered at the end of its previous answer, so the order
  // of these messages matters. The last one asks for a change and is no yes.
  for (const text of [
    "Write a script for the film",
    "Yes",
    "Yes please",
    "Yes",
    "Sure",
    "Make the pictures warmer",
  ]) {
    await chat.send(text);
    await chat.answered();
  }
  const made = ["Script.md", "Storyboard.png", "Opening/final/v1/sequence.mp4", "Schedule.md"];
  const isThere = (path: string) =>
    readFile({ cloud: cloud.cloud, thread }, `Kiln & Co/${path}`) !== undefined;
  // Collects the missing paths instead of checking one by one, so a failure names all of them.
  expect(made.filter((path) => !isThere(path))).toEqual([]);
  expect(chat.texts().at(-1)).toContain("It’s warmer now");

  await chat.send("What have you made so far?");
  await chat.answered();
  // The answer has to mention only the last part of a path, such as "sequence.mp4".
  for (const path of made) expect(chat.texts().at(-1)).toContain(path.split("/").at(-1));
  chat.leave();
});

test("the agent knows what to do with every idea that the app suggests", () => {
  const reading = { attachments: [], notes: [], job: "" };
  // Getting the general `answer` script back means that no special script fits the idea.
  // Attachments, notes and job are empty, so the prompt's text alone has to lead to one.
  const unknown = sampleIdeas.filter(({ prompt }) => scriptFor({ ...reading, text: prompt }) === answer);
  expect(unknown).toEqual([]);
});

test("in a Space, the setting of whoever asks holds, not that of whoever made it", async () => {
  const [maya] = cloud.cloud.state.organizations[0]!.members;
  // The first member would now be asked before credits are spent. Somebody else sends the request
  // below, so an approval in that chat would show that the wrong person's setting was used.
  maya!.approvalMode = "manual";
  const space = cloud.cloud.threads.all().find(({ view }) => view.session.spaceId)!;
  const token = await signIn(cloud.origin, "jonas@tidewater.example");
  const chat = await openChat(cloud.origin, { token, sessionId: space.id });
  await chat.send("Make three posters for the spring kiln opening");
  await chat.answered();
  expect(chat.view().closedApprovals).toEqual([]);
  expect(chat.texts().at(-1)).toContain("Your posters are ready");
  chat.leave();
});

test("what one person ordered from a page in a Space isn't made again because a colleague orders it, too", async () => {
  const space = cloud.cloud.threads.all().find(({ view }) => view.session.spaceId)!;
  const join = async (name: string) => {
    const token = await signIn(cloud.origin, `${name}@tidewater.example`);
    return openChat(cloud.origin, { token, sessionId: space.id });
  };
  const [maya, priya] = [await join("maya"), await join("priya")];
  // Sends the text together with a structured value, as a page does when something is ordered from
  // it. `agreeable` clears any requests so that the order can finish.
  const order = async (chat: Chat, text: string, value: JsonValue) => {
    await chat.send(text, { value: fromJson(ValueSchema, value) });
    await agreeable(chat);
    await chat.answered();
  };
  const plan = "Here is my launch plan.";
  await order(maya, plan, { pieces: ["Shop page"] });
  // "Shop page" was ordered a moment ago, so only "Three posters" may begin.
  await order(priya, plan, { pieces: ["Shop page", "Three posters"] });
  const supplies = "Please buy these supplies.";
  await order(maya, supplies, ["Cones"]);
  await order(priya, supplies, ["Cones"]);
  // Both people sit in the same thread, so the first one's view also holds the answers to the
  // second.
  const texts = maya.texts().join("\n");
  expect(texts).toContain("I’ll begin with Three posters. Shop page had been ordered from this page already");
  expect(texts).toContain("agent: Cones had been ordered from this page already");
  const begun = cloud.cloud.threads.tasksOf(space).map(({ view }) => view.session.title);
  // The reply might merely claim that nothing was repeated; the Space's tasks show that one was
  // begun.
  expect(begun.filter((title) => title === "Shop page")).toHaveLength(1);
  const list = readFile({ cloud: cloud.cloud, thread: space }, "Shopping list.md");
  // The exact text proves that the second order added no second line.
  expect(list?.toString()).toBe("- [ ] Cones\n");
  for (const chat of [maya, priya]) chat.leave();
});

test.each([
  ["auto", 0],
  ["manual", 1],
  ["allow_all", 0],
] as const)("with the setting %s, the agent asks %i times before it spends credits", async (mode, times) => {
  cloud.cloud.state.organizations[0]!.members[0]!.approvalMode = mode;
  const chat = await openChat(cloud.origin);
  await chat.send("Make three posters");
  await agreeable(chat);
  // `agreeable` suits all three settings: it approves a request if one comes and otherwise just
  // waits for the end. Closed approvals therefore count how often the agent asked.
  expect(chat.view().closedApprovals).toHaveLength(times);
  chat.leave();
});
