/*
 * These tests talk to one running test cloud as clients would, and step in while the agent is
 * still at work. Each opens a chat, sends something, waits with `until` for a half-done state,
 * interferes, waits with `answered`, and then compares the log entries and the streamed deltas.
 * The thresholds on deltas and entries matter: they make sure that there is something to
 * interrupt. The tests share the cloud, and so also what they set on it.
 */
import { expect, test } from "vitest";
import { CommandRunState, StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { type Chat, openChat } from "../testing/chat.ts";
import { failureOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

// The agent takes its time here, so that something can happen while it works.
const cloud = testCloud(0.1);
const workspaceId = sampleWorkspaces[0].id;

const writtenText = (chat: Chat) => chat.deltas.map((delta) => delta.text).join("");
/**
 * One outcome for each turn that ended, so the length of the list also tells how many turns the
 * messages took.
 */
const outcomes = (chat: Chat) =>
  chat.entries.flatMap(({ body }) => (body.case === "turnOutcome" ? [body.value.outcome] : []));

test("whoever joins in mid-reply gets what was written and then the rest", async () => {
  const token = await signIn(cloud.origin);
  const first = await openChat(cloud.origin, { token });
  await first.send("Show me some code");
  await first.until(() => first.deltas.length > 20);
  const second = await openChat(cloud.origin, { token });
  await second.answered();

  // The first text is the person's own message. The deltas that the late chat received have to add
  // up to the logged reply, so a piece lost or repeated at the moment of joining would show here.
  const [, reply] = second.texts();
  expect(`agent: ${writtenText(second)}`).toBe(reply);
  for (const chat of [first, second]) chat.leave();
});

test("a message that comes in mid-reply cuts it, and is answered in the same turn", async () => {
  const chat = await openChat(cloud.origin);
  await chat.send("Show me some code");
  await chat.until(() => chat.deltas.length > 4);
  await chat.send("Thanks");
  await chat.answered();

  const said = chat.entries.flatMap(({ body }) => (body.case === "message" ? [body.value] : []));
  // A cut message shows as "cut" instead of its role, which sets the broken-off reply apart from
  // the two full ones.
  expect(said.map(({ role, cut }) => (cut ? "cut" : role))).toEqual([
    "user",
    "cut",
    "user",
    "agent",
    "agent",
  ]);
  // The cut part and the message after the interruption are joined with nothing between them:
  // together they must run from the reply's first words to its last. `[^]*` also spans line
  // breaks.
  expect(`${said[1]!.text}${said[3]!.text}`).toMatch(/^Here’s a small page[^]*take anything away\.$/);
  expect(outcomes(chat)).toEqual(["completed"]);
  chat.leave();
});

test("stopping keeps what was written, and the queue goes on", async () => {
  const chat = await openChat(cloud.origin);
  await chat.send("Show me some code");
  await chat.until(() => chat.deltas.length > 10);
  // With `queue` the message doesn't cut the reply but waits for a turn of its own, hence two
  // outcomes below, where the test above has one.
  await chat.send("Thanks", { queue: true });
  // It may be over before the call is answered.
  const stopping = chat.until(() => chat.view().session?.turn?.aborting === true);
  await chat.sessions.abortTurn({ workspaceId, turnId: chat.view().session!.turn!.id });
  await stopping;
  await chat.answered();

  expect(outcomes(chat)).toEqual(["aborted", "completed"]);
  expect(chat.texts()).toEqual([
    "user: Show me some code",
    expect.stringMatching(/^agent: Here’s a small page/),
    "user: Thanks",
    expect.stringMatching(/^agent: You’re welcome/),
  ]);
  chat.leave();
});

test("a service that is restarted in mid-reply writes it again and logs it once", async () => {
  const before = await openChat(cloud.origin);
  await before.send("Do some research");
  await before.until(() => before.entries.length > 6);
  before.leave();
  await cloud.restart();
  cloud.pass(60_000);
  const chat = await openChat(cloud.origin);
  await chat.answered();

  // Message ids and call ids go into one list. A reply or tool result that was logged again after
  // the restart would repeat its id and make the set smaller than the list.
  const ids = chat.entries.flatMap(({ body }) =>
    body.case === "message" ? [body.value.messageId] : body.case === "toolResult" ? [body.value.callId] : [],
  );
  expect(new Set(ids).size).toBe(ids.length);
  // What was logged before the restart must still open the log, unchanged and in the same order.
  expect(chat.entries.slice(0, before.entries.length)).toEqual(before.entries);
  expect(outcomes(chat)).toEqual(["completed"]);
  chat.leave();
});

test("a command's output is followed from any place, until it is cancelled", async () => {
  const token = await signIn(cloud.origin);
  const chat = await openChat(cloud.origin, { token });
  const { heldAt } = cloud.cloud;
  heldAt.add("rendered 24 of 96 frames");
  await chat.send("Render the film");
  // The task's session id stands only in the text of a tool result. Just the first result counts:
  // if it names no id, this stays undefined.
  const taskOf = () =>
    chat.entries
      .flatMap(({ body }) =>
        body.case === "toolResult" ? [/"subagent_id":"([^"]+)"/.exec(body.value.text)] : [],
      )
      .at(0)?.[1];
  await chat.until(() => taskOf() !== undefined);
  const task = await openChat(cloud.origin, { token, sessionId: taskOf() });
  const renders = () =>
    task.entries.flatMap(({ body }) =>
      body.case === "message"
        ? body.value.toolCalls.filter((call) => call.step?.kind === StepKind.RENDER)
        : [],
    );
  // It may still wait behind the first one.
  await task.until(() => renders().length === 2);

  // The id of the second render call serves as the process id, and the tool result is found by it
  // again below.
  const process = { workspaceId, sessionId: task.session.id, processId: renders()[1]!.id };
  let output = "";
  for await (const { offset, text, endOffset } of task.sessions.watchOutput(process)) {
    expect(Number(offset)).toBe(output.length);
    output += text;
    expect(Number(endOffset)).toBe(output.length);
    // With `\r` the first two lines have 24 characters each. If the frames go on in steps of four,
    // the next three have 25, so 100 is passed at 123, before the line that is held.
    if (output.length > 100) break;
  }
  expect(output).toMatch(/^rendered 4 of 96 frames\rrendered 8 of 96 frames\r/);
  // The order matters: the command is cancelled while its output is still held, and only then is
  // the hold lifted.
  await task.sessions.cancelCommand(process);
  heldAt.clear();
  const seen = output.length;
  let hasEnded = false;
  // Following again from `seen` must go on at exactly that offset. This loop has no break, so it
  // also shows that the stream ends by itself once the command is over.
  for await (const { offset, text, ended } of task.sessions.watchOutput({
    ...process,
    afterOffset: BigInt(seen),
  })) {
    expect(Number(offset)).toBe(output.length);
    output += text;
    hasEnded = ended;
  }
  expect(hasEnded).toBe(true);
  await task.answered();
  const result = task.entries.flatMap(({ body }) =>
    body.case === "toolResult" && body.value.callId === process.processId ? [body.value.process] : [],
  );
  expect(result).toMatchObject([{ state: CommandRunState.CANCELLED, exitCode: 130, output }]);
  const unknown = task.sessions.cancelCommand({ workspaceId, processId: "unknown" });
  expect((await failureOf(unknown)).message).toContain("[not_found]");
  for (const one of [chat, task]) one.leave();
});
