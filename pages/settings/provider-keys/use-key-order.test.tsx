/*
 * Drives the hook that saves the key order against a cached list and a mocked client. The first
 * request is held open while a second move is made, then answered, and the second is refused. So
 * the test can tell what is shown at once from what has been sent and confirmed.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  ListProviderKeysResponseSchema,
  OrderProviderKeysResponseSchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { providerKeysQuery } from "./queries.ts";
import { useKeyOrder } from "./use-key-order.ts";

test("quick moves show at once, go out one by one, and one that fails is taken back", async () => {
  const queries = new QueryClient();
  const { queryKey } = providerKeysQuery("o1");
  const keys = ["a", "b", "c"].map((provider) => ({ provider }));
  queries.setQueryData(queryKey, create(ListProviderKeysResponseSchema, { keys }));
  const shown = () =>
    queries
      .getQueryData(queryKey)
      ?.keys.map(({ provider }) => provider)
      .join("");
  const reread = vi.spyOn(queries, "invalidateQueries");
  // Replaced by the mock once the first request goes out; calling it then answers that request.
  let answerFirst = () => {};
  const send = vi
    .spyOn(organizationClient, "orderProviderKeys")
    .mockImplementationOnce(
      () =>
        new Promise((resolve) => {
          answerFirst = () => resolve(create(OrderProviderKeysResponseSchema));
        }),
    )
    .mockRejectedValueOnce(new ConnectError("This order can’t be used.", Code.InvalidArgument));
  const said: string[] = [];
  const { result } = renderHook(() => useKeyOrder("o1", (text) => said.push(text)), {
    wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider>,
  });

  await act(async () => result.current.mutate({ providers: ["b", "a", "c"], text: "one" }));
  await act(async () => result.current.mutate({ providers: ["c", "b", "a"], text: "two" }));
  // Both moves show, though just the first has been sent and nothing is announced yet.
  expect(shown()).toBe("cba");
  expect(send).toHaveBeenCalledTimes(1);
  expect(said).toEqual([]);

  await act(async () => answerFirst());
  await waitFor(() => expect(result.current.error).not.toBeNull());
  expect(said).toEqual(["one"]);
  // This is the order after the first move, not the "abc" of the start: the refusal takes back the
  // second move alone.
  expect(shown()).toBe("bac");
  // One reread serves both moves.
  expect(reread).toHaveBeenCalledTimes(1);
});
