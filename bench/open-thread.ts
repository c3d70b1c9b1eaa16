import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { QueryClient } from "@tanstack/react-query";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { readLive } from "~/pages/threads/live-value.ts";
import { liveStateValue } from "~/pages/threads/thread-state.ts";
import { threadStream } from "~/pages/threads/thread-stream.ts";
import { startCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { clientOf, signIn } from "~/stand-ins/cloud/testing/client.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 40;
const workspaceId = sampleWorkspaces[0].id;

export default {
  name: "100,000 messages: the chat opened",
  floor: "one of 1,000 messages",
  measure: async () => {
    const data = mkdtempSync(join(tmpdir(), "bench-"));
    const cloud = await startCloud({ port: 0, data });
    try {
      const long = await filledChat(cloud.origin, samplePeople[0].email, 100_000);
      const short = await filledChat(cloud.origin, samplePeople[1].email, 1000);
      return await leastInTurns(runs, long, short);
    } finally {
      // The cloud is closed before the folder with its data goes.
      await cloud.close();
      rmSync(data, { recursive: true });
    }
  },
} satisfies Benchmark;

/** Fills a person's chat, and gives the way to open it anew and time that. */
async function filledChat(origin: string, email: string, messages: number): Promise<() => Promise<number>> {
  const body = JSON.stringify({ email, messages });
  const answer = await fetch(`${origin}/dev/sessions`, { method: "POST", body });
  const { sessionId } = (await answer.json()) as { readonly sessionId: string };
  const client = clientOf(SessionService, origin, await signIn(origin, email));
  return async () => {
    // A new cache for each opening, so that nothing loaded in the run before shortens this one.
    const cache = new QueryClient();
    const live = liveStateValue(workspaceId, sessionId);
    const startedAt = performance.now();
    const stop = threadStream({ cache, client, workspaceId, sessionId, main: true })(() => undefined);
    await new Promise<void>((resolve) => {
      // Each event of the cache prompts another look at the value, and resolving again after the
      // first time does nothing. No await lies between starting the stream and subscribing, so an
      // answer from the network can't slip in between.
      cache.getQueryCache().subscribe(() => {
        if (readLive(cache, live).loaded) resolve();
      });
    });
    const ms = performance.now() - startedAt;
    stop();
    return ms;
  };
}
