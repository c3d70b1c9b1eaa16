/*
 * Checks that a query which failed during an outage is fetched again once the workspace stream
 * gets through, with nobody asking. One flag, isAway, makes both the query and the fake client
 * fail, so clearing it lets the next attempt yield a message, which sets off the refetch.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { WatchWorkspaceResponseSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { workspaceStream } from "./workspace-stream.ts";

test("what failed while the service was away loads by itself when it's back", async () => {
  // With the query's own retries off, the data can arrive only through the stream.
  const cache = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  let isAway = true;
  // Subscribing keeps the query active; the stream refetches only active ones.
  const seen = new QueryObserver(cache, {
    queryKey: ["name"],
    queryFn: () => (isAway ? Promise.reject(new Error("away")) : Promise.resolve("Kiln & Co")),
  });
  const unsubscribe = seen.subscribe(() => undefined);
  const stop = workspaceStream(
    cache,
    {
      async *watchWorkspace(_, options) {
        if (isAway) throw new Error("away");
        yield create(WatchWorkspaceResponseSchema, { caughtUp: true });
        // Holds the stream open until stop() aborts it.
        await new Promise((resolve) => options?.signal?.addEventListener("abort", resolve));
      },
    },
    "workspace",
  )(() => undefined);

  await vi.waitFor(() => expect(seen.getCurrentResult().isError).toBe(true));
  isAway = false;
  await vi.waitFor(() => expect(seen.getCurrentResult().data).toBe("Kiln & Co"));
  stop();
  unsubscribe();
});
