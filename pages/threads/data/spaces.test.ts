/*
 * Checks on a fake clock that refreshSpaces goes on reading until a Space that was just made is in
 * the cached list. The mocked service leaves it out for the first 1000 ms.
 */
import { create } from "@bufbuild/protobuf";
import { InfiniteQueryObserver, QueryClient } from "@tanstack/react-query";
import { expect, onTestFinished, test, vi } from "vitest";
import { ListSpacesResponseSchema } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { hasCachedSpace, refreshSpaces, spacesQuery } from "./spaces.ts";

test("a Space that was just made is there for whoever enters it, though the list takes a moment to have it", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const made = performance.now();
  vi.spyOn(spaceClient, "listSpaces").mockImplementation(async () =>
    create(ListSpacesResponseSchema, { spaces: performance.now() - made < 1000 ? [] : [{ id: "spring" }] }),
  );
  const cache = new QueryClient();
  onTestFinished(() => cache.clear());
  // Only a query with an observer is fetched again when it is invalidated; without this subscriber
  // the cache would stay empty.
  onTestFinished(new InfiniteQueryObserver(cache, spacesQuery("studio")).subscribe(() => undefined));
  const entered = refreshSpaces(cache, "studio", "spring").then(() =>
    hasCachedSpace(cache, "studio", "spring"),
  );
  await vi.advanceTimersByTimeAsync(5000);
  await expect(entered).resolves.toBe(true);
});
