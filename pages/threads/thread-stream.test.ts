import { Code, ConnectError } from "@connectrpc/connect";
import { notifyManager, QueryClient } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import {
  type Entry,
  type Message,
  SessionService,
  WatchSessionResponseSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { scriptedStream } from "~/pages/api/testing/scripted-stream.ts";
import { clientOf, signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { readLive } from "./live-value.ts";
import { entriesValue, liveStateValue, type ThreadLiveState } from "./thread-state.ts";
import { threadStream } from "./thread-stream.ts";

const workspaceId = sampleWorkspaces[0].id;
const cloud = testCloud(0.02);
const leaving: (() => void)[] = [];
afterEach(() => {
  vi.useRealTimers();
  // `splice(0)` empties the list while handing it over, so the next test doesn't leave these
  // streams again.
  for (const leave of leaving.splice(0)) leave();
});

/** The first sample person's chat, followed into a cache of its own. */
async function openChat() {
  const client = clientOf(SessionService, cloud.origin, await signIn(cloud.origin));
  const sessionId = (await client.getMainSession({ workspaceId })).session!.id;
  const cache = new QueryClient();
  const log = (): readonly Entry[] => readLive(cache, entriesValue(workspaceId, sessionId));
  const state = (): ThreadLiveState => readLive(cache, liveStateValue(workspaceId, sessionId));
  /** Everything that was ever shown of each message while it was written. */
  const written = new Map<string, string[]>();
  // The cache reports every change, not only new text, so a text is noted only if it differs from
  // the last one noted for its message.
  cache.getQueryCache().subscribe(() => {
    for (const { messageId, text } of state().streaming.values()) {
      const texts = written.get(messageId) ?? [];
      if (texts.at(-1) !== text) written.set(messageId, [...texts, text]);
    }
  });
  const follow = (): (() => void) => {
    const leave = threadStream({ cache, client, workspaceId, sessionId, main: true })(() => undefined);
    leaving.push(leave);
    return leave;
  };
  const send = (text: string) =>
    client.sendMessage({ workspaceId, sessionId, requestId: crypto.randomUUID(), text });
  // The sent message alone isn't enough: the log must also end with a turn's outcome, so that the
  // reply is complete before anything is compared.
  const answered = (text: string) =>
    expect.poll(() => indexOf(log(), text) >= 0 && log().at(-1)?.body.case === "turnOutcome").toBe(true);
  const kept = async (): Promise<readonly Entry[]> =>
    (await client.listEntries({ workspaceId, sessionId, afterSeq: 0n })).entries;
  return { follow, send, answered, log, state, written, kept };
}

function indexOf(log: readonly Entry[], text: string): number {
  return log.findIndex(({ body }) => body.case === "message" && body.value.text === text);
}

test.each([
  ["a connection that breaks in mid-reply", "Please lose the connection", true],
  ["an answer that begins again", "Please begin again", true],
  ["a piece that got lost", "Please lose a piece", false],
])("the log is whole and in order after %s", async (_, text, isExact) => {
  const chat = await openChat();
  chat.follow();
  await chat.send(text);
  await chat.answered(text);

  // One comparison covers missing, repeated and misplaced entries.
  expect(chat.log()).toEqual(await chat.kept());
  expect(chat.state().streaming.size).toBe(0);
  expect(chat.state().error).toBe("");
  // Without this, the loop below would pass even if no text had ever been shown.
  expect(chat.written.size).toBeGreaterThan(0);
  // What was read while it was written is the beginning of what was said, unless a new attempt said it otherwise.
  const said = chat.log().flatMap(({ body }) => (body.case === "message" ? [body.value] : []));
  for (const [messageId, texts] of chat.written) {
    const message = said.find((one) => one.messageId === messageId)!;
    // After a lost piece the text goes on behind the gap: pieces 1, 2 and 4 read "1 2 4 ", which
    // isn't how the message begins. For that case the check must fail, which proves that a piece
    // really was missing.
    expect(message.text.startsWith(texts.at(-1)!)).toBe(isExact);
  }
});

test("a thread that is opened again goes on where it was left", async () => {
  const chat = await openChat();
  const leave = chat.follow();
  await chat.send("Hello");
  await chat.answered("Hello");
  leave();
  const seen = chat.log();
  // Nobody follows at this moment, so the message can reach the log only through the second
  // `follow`, which asks for what comes after the last known entry.
  await chat.send("Thank you");
  chat.follow();
  // Starting a stream reads the cached log but doesn't write it, so the very same array is still
  // there.
  expect(chat.log()).toBe(seen);
  await chat.answered("Thank you");

  expect(chat.log()).toEqual(await chat.kept());
  expect(chat.log().slice(0, seen.length)).toEqual(seen);
});

/** A chat whose stream the test writes. */
function followScript() {
  interface Request {
    readonly afterSeq?: bigint;
    readonly tail?: number;
  }
  const stream = scriptedStream<Request, typeof WatchSessionResponseSchema>(WatchSessionResponseSchema);
  const cache = new QueryClient();
  const texts = () =>
    readLive(cache, entriesValue(workspaceId, "chat")).map(({ body }) => (body.value as Message).text);
  const log = (from: bigint, ...said: readonly string[]) => {
    const entries = said.map((text, index) => ({
      seq: from + BigInt(index),
      body: { case: "message" as const, value: { messageId: text, text } },
    }));
    // This is the number of the last entry: three entries from 1 give 3. With no entries it is one
    // less than `from`, so `log(2n)` sends 1.
    const nextSeq = from + BigInt(said.length) - 1n;
    return stream.send({ body: { case: "entries", value: { entries, nextSeq, caughtUp: true } } });
  };
  const client = { watchSession: stream.open };
  leaving.push(threadStream({ cache, client, workspaceId, sessionId: "chat", main: true })(() => undefined));
  return { stream, cache, texts, log };
}

test("a service that comes back with an older state is heard of again, and its log is read from the start", async () => {
  const { stream, cache, texts, log } = followScript();
  await log(1n, "One", "Two", "Three");
  const shown: number[] = [];
  // `batchCalls` puts the callback off until a batch is over. The old log is emptied and refilled
  // within one batch, so a length of 0 here would mean that views could draw an empty chat.
  cache.getQueryCache().subscribe(notifyManager.batchCalls(() => shown.push(texts().length)));
  await stream.fail(new ConnectError("The service starts anew.", Code.Unavailable));
  await expect.poll(() => stream.requests.at(-1)?.afterSeq).toBe(3n);
  // The service now ends at 1, though 3 entries were read from it. The old log is only marked as
  // outdated and stays on screen until new entries arrive.
  await log(2n);
  expect(texts()).toHaveLength(3);
  await expect.poll(() => stream.requests.at(-1)).toMatchObject({ afterSeq: 0n, tail: 100 });
  // Entry 2 now says something else. The old log is cleared before these go in, so "Two" and
  // "Three" don't survive beside them.
  await log(1n, "One", "Other");
  await log(3n, "New");
  await expect.poll(texts).toEqual(["One", "Other", "New"]);
  expect(shown).not.toContain(0);
});

test("steps that arrive together join the log together", async () => {
  vi.useFakeTimers();
  const { stream, texts, log } = followScript();
  await log(1n, "One");
  // The thread counts as loaded once it has caught up and has a view. Until then each arrival is
  // drawn at once, and with the clock stopped the grace period for a missing view would never run
  // out.
  await stream.send({ body: { case: "view", value: {} } });
  // These are 99 steps, 2 to 100, which make 100 entries with "One". None is drawn until the clock
  // moves.
  for (let seq = 2n; seq <= 100n; seq++) await log(seq, `Step ${seq}`);
  expect(texts()).toHaveLength(1);
  vi.advanceTimersByTime(100);
  expect(texts()).toHaveLength(100);
});

test("an answer that was written while the network was away is there once it is back", async () => {
  const chat = await openChat();
  chat.follow();
  await chat.send("Do some research");
  // Waits for the answer to be under way, so that the break falls in the middle of it.
  await expect.poll(() => chat.state().running.size + chat.written.size).toBeGreaterThan(0);
  cloud.setFaults({ "SessionService/WatchSession": { cut: true } });
  for (const thread of cloud.cloud.threads.all()) cloud.cloud.threads.interrupt(thread);
  // The notice proves that the connection was lost. Lifting the fault earlier could let the test
  // pass without any break.
  await expect.poll(() => chat.state().error).not.toBe("");
  cloud.setFaults({});
  await chat.answered("Do some research");

  expect(chat.log()).toEqual(await chat.kept());
  // The notice goes away when the next entries join the log, not through a step of its own.
  expect(chat.state()).toMatchObject({ error: "", loaded: true });
  expect([chat.state().streaming.size, chat.state().running.size]).toEqual([0, 0]);
});
