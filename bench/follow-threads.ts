/*
 * Measures, without a browser, what the page's thread code takes to follow three replies that
 * arrive in pieces at the same time. Each run makes a new query cache and three scripted streams,
 * and gives each thread its messages and a running turn before the clock starts. Then come 1,000
 * frames of four pieces per thread, 12,000 in all. Long and short threads get the same pieces, so
 * what differs is the number of messages already there.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryObserver, skipToken } from "@tanstack/react-query";
import {
  EntrySchema,
  type WatchSessionRequest,
  WatchSessionResponseSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { scriptedStream } from "~/pages/api/testing/scripted-stream.ts";
import { liveStateValue } from "~/pages/conversation/live/thread-state.ts";
import { threadStream } from "~/pages/conversation/live/thread-stream.ts";
import type { Benchmark } from "./run.ts";

const threads = 3;
const frames = 1000;
const piecesPerFrame = 4;
const runs = 9;

export default {
  name: `${threads} replies written in threads of 10,000 messages`,
  floor: "in threads of 10",
  measure: async () => {
    const times = { long: [] as number[], short: [] as number[] };
    for (let run = 0; run < runs; run++) {
      times.short.push(await follow(10));
      times.long.push(await follow(10_000));
    }
    // The quickest of nine runs counts, since other work on the machine can only lengthen one.
    return { ms: Math.min(...times.long), floorMs: Math.min(...times.short) };
  },
} satisfies Benchmark;

/** Times what the page does with the pieces of all replies, frame by frame. */
async function follow(messages: number): Promise<number> {
  const cache = new QueryClient();
  const streams = Array.from({ length: threads }, (_, index) => openThread(cache, String(index)));
  for (const { stream } of streams) {
    const entries = Array.from({ length: messages }, (_, index) => message(index + 1));
    const log = { entries, nextSeq: BigInt(messages), caughtUp: true };
    await stream.send({ body: { case: "entries", value: log } });
    const view = { session: { turn: { id: "t", state: "running" } } };
    await stream.send({ body: { case: "view", value: view } });
  }
  // One counter serves all streams: a piece goes to the three threads under the same number, from
  // 1 up to 4000.
  let seq = 0n;
  const startedAt = performance.now();
  for (let frame = 0; frame < frames; frame++) {
    for (let piece = 0; piece < piecesPerFrame; piece++) {
      seq += 1n;
      const value = { turnId: "t", messageId: "m", attempt: "a", kind: "text", text: "a few words ", seq };
      for (const { stream } of streams) await stream.send({ body: { case: "delta", value } });
    }
    // The service's word that nothing else has happened ends the frame: it makes the pieces go in at once.
    for (const { stream } of streams)
      await stream.send({ body: { case: "entries", value: { nextSeq: BigInt(messages) } } });
  }
  const ms = performance.now() - startedAt;
  for (const { stop } of streams) stop();
  return ms;
}

function openThread(cache: QueryClient, sessionId: string) {
  const stream = scriptedStream<WatchSessionRequest, typeof WatchSessionResponseSchema>(
    WatchSessionResponseSchema,
  );
  // Only this one method of the client exists here. The cast keeps the type checker quiet, so
  // thread code that calls another one fails when it runs.
  const place = { cache, client: { watchSession: stream.open } as never, workspaceId: "w", sessionId };
  const { queryKey } = liveStateValue("w", sessionId);
  // An observer keeps the thread's value in use, as a mounted component would. With skipToken it
  // fetches nothing itself, so the value changes only by what is written into the cache.
  const stopWatching = new QueryObserver(cache, { queryKey, queryFn: skipToken }).subscribe(() => undefined);
  const leave = threadStream({ ...place, main: true })(() => undefined);
  return {
    stream,
    stop: () => {
      leave();
      stopWatching();
    },
  };
}

function message(seq: number) {
  // Odd numbers are the user's and even ones the agent's. Each message has a turn named by its
  // number, so none falls into turn "t", where the timed replies are written.
  const value = { messageId: String(seq), role: seq % 2 ? "user" : "agent", text: `Message ${seq}` };
  return create(EntrySchema, { seq: BigInt(seq), turnId: String(seq), body: { case: "message", value } });
}
