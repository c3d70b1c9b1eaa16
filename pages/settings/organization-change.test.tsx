/*
 * Tests useOrganizationChange against a real query cache and a send function whose promises the
 * test settles itself. changeMode fills the cache, mounts the hook and records each request, so a
 * test can look at the state between two answers. The first test covers several changes in a row,
 * the second a single one that fails.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  ApprovalMode,
  ListOrganizationsResponseSchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationsQuery } from "~/pages/api/queries.ts";
import { useOrganizationChange } from "./organization-change.ts";

const { AUTO, MANUAL, ALLOW_ALL } = ApprovalMode;

/** A setting whose requests are answered by hand, in the order in which they came. */
function changeMode() {
  const queries = new QueryClient();
  const { queryKey } = organizationsQuery;
  const organizations = [{ id: "acme", approvalMode: AUTO }];
  // The list has to be there first, since the hook changes a cached list and doesn't make one up.
  queries.setQueryData(queryKey, create(ListOrganizationsResponseSchema, { organizations }));
  const refresh = vi.spyOn(queries, "invalidateQueries");
  // An entry is added when send is called, not when a change is made, so the length tells how many
  // changes have left the queue.
  const requests: { readonly mode: ApprovalMode; readonly answer: (error?: Error) => void }[] = [];
  const { result } = renderHook(
    () =>
      useOrganizationChange({
        organizationId: "acme",
        field: "approvalMode",
        queue: "approval-mode",
        send: (mode) =>
          new Promise<void>((resolve, reject) => {
            requests.push({ mode, answer: (error) => (error ? reject(error) : resolve()) });
          }),
      }),
    {
      wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider>,
    },
  );
  return {
    requests,
    refresh,
    result,
    shown: () => queries.getQueryData(queryKey)?.organizations[0]?.approvalMode,
    answer: async (index: number, error?: Error) => {
      // Waits for exactly this many requests. Answering index 1 thus also checks that the second
      // has gone out and the third is still held back.
      await waitFor(() => expect(requests).toHaveLength(index + 1));
      await act(async () => requests[index]!.answer(error));
    },
  };
}

test("quick changes show at once, go out one by one, and an early failure leaves the later choice", async () => {
  const { result, requests, refresh, shown, answer } = changeMode();
  await act(async () => {
    // Three changes in one go, without waiting between them. The second picks the value the cache
    // began with, so it has to be sent like the others.
    for (const mode of [MANUAL, AUTO, ALLOW_ALL]) result.current.change(mode);
  });
  expect(shown()).toBe(ALLOW_ALL);
  // All three are made, but the later two wait in the queue until the first has its answer.
  expect(requests.map(({ mode }) => mode)).toEqual([MANUAL]);
  await answer(0);
  // The second fails while the third is still under way. Putting back the value from before it
  // would show MANUAL, although ALLOW_ALL was chosen last.
  await answer(1, new Error("busy"));
  expect(shown()).toBe(ALLOW_ALL);
  expect(result.current).toMatchObject({ isSaving: true, error: new Error("busy") });
  // Reading the list now could bring back a value older than the waiting choice, so the refresh is
  // left to the last change.
  expect(refresh).not.toHaveBeenCalled();
  await answer(2);
  await waitFor(() => expect(result.current).toMatchObject({ isSaving: false, isSaved: true }));
  expect(refresh).toHaveBeenCalledOnce();
});

test("a change that fails alone goes back", async () => {
  const { result, shown, answer } = changeMode();
  await act(async () => result.current.change(MANUAL));
  expect(shown()).toBe(MANUAL);
  await answer(0, new Error("refused"));
  // With no other change under way, the failed one restores the list it found, which held AUTO.
  await waitFor(() => expect(shown()).toBe(AUTO));
});
