/*
 * Tests the followers of sessions, outputs, inboxes and repositories against scripted streams. A
 * test sends messages or a failure, moves the fake clock past the backoff, and then compares the
 * requests made with what the follower heard. The requests show where each connection resumed, and
 * the callbacks show what was passed on. The repository tests also cover several screens on one
 * feed, using screen to note what each hears and openRepository to tie a feed to its script.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { WatchInboxResponseSchema } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import {
  WatchOutputResponseSchema,
  type WatchOutputResponse,
  WatchSessionResponseSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { WatchRepositoryResponseSchema } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { followRepository, type RepositoryFollower } from "./follow-repository.ts";
import { followInbox, followOutput, followSession } from "./followers.ts";
import { scriptedStream } from "./testing/scripted-stream.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Not a final code, so the followers reconnect after it.
 */
const broken = new ConnectError("broken", Code.Unavailable);

function untilTestEnds(): AbortController {
  const end = new AbortController();
  onTestFinished(() => end.abort());
  return end;
}

test("a session resumes after its last entry and passes no entry on twice", async () => {
  const stream = scriptedStream<{ afterSeq?: bigint; tail?: number }, typeof WatchSessionResponseSchema>(
    WatchSessionResponseSchema,
  );
  const heard: bigint[] = [];
  const follower = {
    entries: ({ entries }: { readonly entries: readonly { readonly seq: bigint }[] }) =>
      heard.push(...entries.map(({ seq }) => seq)),
    view: unexpected,
    delta: unexpected,
  };
  void followSession({ sessionId: "chat", tail: 50 }, untilTestEnds().signal, follower, {
    watchSession: stream.open,
  });
  await stream.send(logOf(3n, 4n));
  await stream.fail(broken);
  // The longest that the first backoff can take; by then the second request has been made.
  await vi.advanceTimersByTimeAsync(250);
  // Entry 4 comes again on purpose and has to be dropped.
  await stream.send(logOf(4n, 5n));
  expect(stream.requests).toMatchObject([
    { afterSeq: 0n, tail: 50 },
    { afterSeq: 4n, tail: 0 },
  ]);
  expect(heard).toEqual([3n, 4n, 5n]);
});

test("an output ends with its process", async () => {
  const stream = scriptedStream<{ afterOffset?: bigint }, typeof WatchOutputResponseSchema>(
    WatchOutputResponseSchema,
  );
  const output = vi.fn<(message: WatchOutputResponse) => void>();
  // A call to rejected would throw through followStream and make the awaited promise fail.
  const follower = { output, retrying: unexpected, rejected: unexpected };
  const ended = followOutput({ processId: "run" }, untilTestEnds().signal, follower, {
    watchOutput: stream.open,
  });
  await stream.send({ text: "done", endOffset: 4n, ended: true });
  // Resolves though nobody aborted the signal: the message marked as ended stops the follower.
  await ended;
  expect(output).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
});

test("only the first message of an inbox's life holds all of it", async () => {
  const stream = scriptedStream<{ afterChange?: bigint }, typeof WatchInboxResponseSchema>(
    WatchInboxResponseSchema,
  );
  const firsts: boolean[] = [];
  void followInbox(
    untilTestEnds().signal,
    { changed: (_, first) => firsts.push(first) },
    { watchInbox: stream.open },
  );
  await stream.send({ nextChange: 7n });
  // A lower number must not pull the cursor back, so the reconnect below still asks for changes
  // after 7.
  await stream.send({ nextChange: 6n });
  await stream.fail(broken);
  await vi.advanceTimersByTimeAsync(250);
  await stream.send({ nextChange: 8n });
  expect(firsts).toEqual([true, false, false]);
  expect(stream.requests).toEqual([{ afterChange: 0n }, { afterChange: 7n }]);
});

/** Notes what a screen hears of a repository. */
function screen() {
  const heard: string[] = [];
  const follower: RepositoryFollower = {
    changed: (events) => heard.push(`changed ${events.length}`),
    thumbnails: () => heard.push("thumbnails"),
    caughtUp: (resync) => heard.push(resync ? "resync" : "caught up"),
    live: (live) => heard.push(live ? "live" : "lost"),
    rejected: () => heard.push("rejected"),
  };
  // Empties the list as it returns it, so each take shows only what was heard since the one
  // before.
  return { follower, heard, take: () => heard.splice(0) };
}

/**
 * Feeds are shared by workspace and repository for the whole module, so each test needs a repoId
 * of its own to get a fresh one.
 */
function openRepository(repoId: string) {
  const stream = scriptedStream<{ afterSeq?: bigint }, typeof WatchRepositoryResponseSchema>(
    WatchRepositoryResponseSchema,
  );
  const follow = (follower: RepositoryFollower, signal: AbortSignal): void =>
    followRepository({ workspaceId: "studio", repoId }, signal, follower, { watchRepository: stream.open });
  return { stream, follow };
}

test("the screens of a repository share one stream, which the last one closes", async () => {
  const { stream, follow } = openRepository("shared");
  const [files, preview] = [screen(), screen()];
  const [filesOpen, previewOpen] = [untilTestEnds(), untilTestEnds()];
  follow(files.follower, filesOpen.signal);
  await stream.send({ caughtUpSeq: 5n });
  follow(preview.follower, previewOpen.signal);
  // Told within the follow call itself; the caught-up notice is queued and shows up in the next
  // take.
  expect(preview.take()).toEqual(["live"]);
  await stream.send({ caughtUpSeq: 6n, events: [{}] });
  // Live is told with every message, not only when it changes.
  expect(files.take()).toEqual(["live", "caught up", "live", "changed 1"]);
  expect(preview.take()).toEqual(["caught up", "live", "changed 1"]);

  filesOpen.abort();
  // The feed goes on for the remaining screen after the first has left.
  await stream.send({ caughtUpSeq: 6n, thumbnailsReady: true });
  expect([files.take(), preview.take()]).toEqual([[], ["live", "thumbnails"]]);
  previewOpen.abort();
  // Longer than the 25 seconds of silence allowed and any backoff, so a feed still running would
  // have opened a second request.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(stream.requests).toHaveLength(1);
  expect(vi.getTimerCount()).toBe(0);
});

test("a repository feed resumes, and starts afresh when the service forgot its place", async () => {
  const { stream, follow } = openRepository("forgotten");
  const files = screen();
  follow(files.follower, untilTestEnds().signal);
  await stream.send({ caughtUpSeq: 5n });
  await stream.fail(broken);
  await vi.advanceTimersByTimeAsync(250);
  // This code alone would end the feed for good.
  await stream.fail(
    new ConnectError("RESYNC_REQUIRED: 5 is too old", Code.InvalidArgument, { "x-request-id": "1" }),
  );
  // The second failure in a row doubles the backoff, so the wait may take up to 500 ms.
  await vi.advanceTimersByTimeAsync(500);
  await stream.send({ caughtUpSeq: 9n });
  const fromNow = 2n ** 64n - 1n;
  // Starts from now, resumes after 5, then drops the forgotten place and starts from now again.
  expect(stream.requests.map(({ afterSeq }) => afterSeq)).toEqual([fromNow, 5n, fromNow]);
  // The first break alone is held back for two seconds; the second failure, with nothing heard in
  // between, makes it "lost" at once.
  expect(files.take()).toEqual(["live", "caught up", "lost", "live", "resync"]);

  await stream.fail(new ConnectError("Gone.", Code.NotFound, { "x-request-id": "2" }));
  // A final refusal is told as rejected alone, with no "lost" before it.
  expect(files.take()).toEqual(["rejected"]);
});

/**
 * The next number is that of the last entry, or 0 without entries. The caught-up flag stays unset,
 * so the check for an older state doesn't come into play.
 */
function logOf(...seqs: readonly bigint[]) {
  const value = { entries: seqs.map((seq) => ({ seq })), nextSeq: seqs.at(-1) ?? 0n };
  return { body: { case: "entries" as const, value } };
}

/**
 * For callbacks that the test expects never to run; it throws when called.
 */
function unexpected(): never {
  return expect.unreachable();
}
