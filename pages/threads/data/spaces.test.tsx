/*
 * Runs the queries of Spaces against mocked clients on a fake clock. One test follows
 * refreshSpaces through its waits; the other renders useSpaces while the organizations can't be
 * read and records, in order, the states that a person would be told. Time passes only where a
 * test advances it, so the moment of a reading is exact.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { InfiniteQueryObserver, QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { GetSessionResponseSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ListOrganizationsResponseSchema } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { ListSpacesResponseSchema } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { hasCachedSpace, refreshSpaces, spacesQuery, useSpaces } from "./spaces.ts";

test("a Space that was just made is there for whoever enters it, though the list takes a moment to have it", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const made = performance.now();
  // With readings at 0, 250, 750 and 1750 ms, the last of these is the first to answer with the
  // Space.
  vi.spyOn(spaceClient, "listSpaces").mockImplementation(async () =>
    create(ListSpacesResponseSchema, { spaces: performance.now() - made < 1000 ? [] : [{ id: "spring" }] }),
  );
  const cache = new QueryClient();
  onTestFinished(() => cache.clear());
  onTestFinished(new InfiniteQueryObserver(cache, spacesQuery("studio")).subscribe(() => undefined));
  const entered = refreshSpaces(cache, "studio", "spring").then(() =>
    hasCachedSpace(cache, "studio", "spring"),
  );
  // The waits add up to 3750 ms at most, so this covers them.
  await vi.advanceTimersByTimeAsync(5000);
  await expect(entered).resolves.toBe(true);
});

test("while nobody knows whether there are Spaces, nobody hears that there are none", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const cache = new QueryClient();
  onTestFinished(() => cache.clear());
  const session = create(GetSessionResponseSchema, { user: { id: "maya" }, activeOrganizationId: "o" });
  cache.setQueryData(sessionQuery.queryKey, session);
  const organizations = create(ListOrganizationsResponseSchema, {
    organizations: [{ id: "o", spaces: true }],
  });
  const down = new ConnectError("Later", Code.Unavailable);
  const read = vi.spyOn(organizationClient, "listOrganizations");
  // The first reading and the one that follows by itself fail; the third, which the test asks for,
  // succeeds.
  read.mockRejectedValueOnce(down).mockRejectedValueOnce(down).mockResolvedValue(organizations);
  const spaces = create(ListSpacesResponseSchema, { spaces: [{ id: "spring" }] });
  vi.spyOn(spaceClient, "listSpaces").mockResolvedValue(spaces);
  const told: string[] = [];
  const { result } = renderHook(
    () => {
      const { list, pending, failed, retry } = useSpaces("w");
      const now = list.length > 0 ? "there" : failed ? "failed" : pending ? "pending" : "none";
      // Only a change is noted, so renders that say the same don't add to the list.
      if (told.at(-1) !== now) told.push(now);
      return retry;
    },
    {
      wrapper: ({ children }: { readonly children: ReactNode }) => (
        <QueryClientProvider client={cache}>{children}</QueryClientProvider>
      ),
    },
  );
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  await pass(1000);
  expect(read).toHaveBeenCalledTimes(1);
  // It tries again by itself, and when it is told to.
  await pass(5000);
  expect(read).toHaveBeenCalledTimes(2);
  // The organizations are still unknown here, so this retry reads them and not the Spaces.
  result.current();
  await pass(1000);
  // The second failure adds nothing, since the state stays failed in between. The second pending
  // is the wait for the Spaces once the organization is known to have them.
  expect(told).toEqual(["pending", "failed", "pending", "there"]);
});
