/*
 * Tests how a followed thread is drawn, extended backwards and let go, with a scripted stream in
 * place of the service. The first test counts draws while one message grows delta by delta, then
 * loads an earlier page and lets the log take the message over; each step builds on the state the
 * one before left. The second unmounts the view and looks at what the query cache still holds
 * minutes later.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  EntrySchema,
  ListEntriesResponseSchema,
  type WatchSessionRequest,
  WatchSessionResponseSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { scriptedStream } from "~/pages/api/testing/scripted-stream.ts";
import { keepReadingPlace } from "./reading-places.ts";
import { type SessionClient, SessionClientContext } from "./session-client.ts";
import { readThread, useStreamingReply, useThread } from "./thread.ts";

/**
 * The message id follows the seq, so `entry(9)` is the logged form of "m9", the message that `say`
 * writes piece by piece.
 */
function entry(seq: number) {
  const value = { messageId: `m${seq}`, role: "agent", text: `Message ${seq}` };
  return create(EntrySchema, { seq: BigInt(seq), turnId: "t", body: { case: "message", value } });
}

const running = { session: { id: "s", turn: { id: "t", state: "running" } } };

test("a growing text draws its own row only, and earlier entries come before the ones shown", async () => {
  const stream = scriptedStream<WatchSessionRequest, typeof WatchSessionResponseSchema>(
    WatchSessionResponseSchema,
  );
  const client = {
    watchSession: stream.open,
    // The page repeats entry 7, which the log already has. Loading keeps only entries below the
    // first known seq, so 6 is added and 7 isn't doubled.
    listEntries: () =>
      Promise.resolve(create(ListEntriesResponseSchema, { entries: [entry(6), entry(7)], hasMore: false })),
  } as unknown as SessionClient;
  const draws = { thread: 0, row: 0 };
  /** How many rows a draw had for the message that is being written. */
  const shownCounts = new Set<number>();

  function Row({ messageId }: { readonly messageId: string }) {
    draws.row += 1;
    return <p>{useStreamingReply("w", "s", messageId)?.text}</p>;
  }
  function Thread() {
    const { entries, earlier, streaming, loaded } = useThread("w", "s", true);
    draws.thread += 1;
    const written = streaming.filter(({ messageId }) => messageId === "m9").length;
    // A draw counts 1 for a streamed m9 and 1 for its logged entry: 0 would be a gap between the
    // two, 2 a double.
    shownCounts.add(written + entries.filter(({ seq }) => seq === 9n).length);
    return (
      <>
        {loaded && <h1>{entries.map(({ seq }) => String(seq)).join(" ")}</h1>}
        {earlier.more && <button onClick={() => earlier.load(() => undefined)}>Earlier</button>}
        {streaming.map(({ messageId }) => (
          <Row key={messageId} messageId={messageId} />
        ))}
      </>
    );
  }
  render(
    <QueryClientProvider client={new QueryClient()}>
      <SessionClientContext value={client}>
        <Thread />
      </SessionClientContext>
    </QueryClientProvider>,
  );
  const say = (seq: number) => {
    const delta = { turnId: "t", messageId: "m9", attempt: "a", kind: "text", text: `${seq} ` };
    return stream.send({ body: { case: "delta", value: { ...delta, seq: BigInt(seq) } } });
  };

  const log = { entries: [entry(7), entry(8)], nextSeq: 8n, hasEarlier: true, caughtUp: true };
  await act(() => stream.send({ body: { case: "entries", value: log } }));
  await act(() => stream.send({ body: { case: "view", value: running } }));
  expect(stream.requests[0]).toMatchObject({ tail: 100, replay: true });
  await screen.findByText("7 8");

  await act(() => say(1));
  await screen.findByText("1");
  // Draws from before m9 began have put a 0 in the set. The thread's draws are also counted from
  // here, since the first delta adds a streaming message and so has to draw the thread.
  shownCounts.clear();
  const { thread } = draws;
  for (const seq of [2, 3, 4]) {
    await act(() => say(seq));
    await screen.findByText(new RegExp(`${seq}$`));
  }
  // Equal content in a new frame mustn't draw the thread either.
  await act(() => stream.send({ body: { case: "view", value: running } }));
  expect(draws.thread).toBe(thread);
  expect(draws.row).toBeGreaterThan(3);

  screen.getByText("Earlier").click();
  await screen.findByText("6 7 8");
  // The log is written before the flag for more entries, so the button may outlive the new heading
  // for a moment.
  await waitFor(() => expect(screen.queryByText("Earlier")).toBeNull());

  // Not within `act`, which would hide a draw in between.
  const sent = stream.send({ body: { case: "entries", value: { entries: [entry(9)], nextSeq: 9n } } });
  await screen.findByText("6 7 8 9");
  await sent;
  expect(screen.queryByText(/^1 2/)).toBeNull();
  // While the log takes the message over it is there once, in every frame.
  expect([...shownCounts]).toEqual([1]);
});

test.each([
  ["is there for who was reading further up", { id: "m7", offset: 0 }, 2],
  ["is gone when it was left at its end", undefined, 0],
])("after a while, the log %s", async (_, place, left) => {
  const stream = scriptedStream<WatchSessionRequest, typeof WatchSessionResponseSchema>(
    WatchSessionResponseSchema,
  );
  const cache = new QueryClient();
  const Thread = () => useThread("w", "s", true).entries.length;
  const { unmount } = render(
    <QueryClientProvider client={cache}>
      <SessionClientContext value={{ watchSession: stream.open } as unknown as SessionClient}>
        <Thread />
      </SessionClientContext>
    </QueryClientProvider>,
  );
  const log = { entries: [entry(7), entry(8)], nextSeq: 8n, caughtUp: true };
  await act(() => stream.send({ body: { case: "entries", value: log } }));
  await screen.findByText("2");
  // Offset 0 still counts as a place: letting go only asks whether there is one.
  keepReadingPlace("s", place);
  // Faked before unmounting, because leaving the thread starts its five-minute timer, and one set
  // on the real clock wouldn't move with the fake one. Six minutes take it past its end.
  vi.useFakeTimers();
  unmount();
  await vi.advanceTimersByTimeAsync(6 * 60_000);
  vi.useRealTimers();
  expect(readThread(cache, "w", "s").entries).toHaveLength(left);
});
