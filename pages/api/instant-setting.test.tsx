/*
 * Checks the setting hook against a real query cache and a service played by hand. A choice goes
 * from change into the cached answer at once, then into requests, where it stays open until the
 * test resolves or rejects it through answer. The tests read the outcome from the cache with
 * shown, and from the hook with isSaving, isSaved and error. Answers have to be given in order of
 * their index, because the next request goes out only after the one before it has settled.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { useInstantSetting } from "./instant-setting.ts";

interface Access {
  readonly name: string;
  readonly hosts: string;
}

const queryKey = ["access"];

/** A setting whose requests are answered by hand, in the order in which they came. */
function setUp() {
  const queries = new QueryClient();
  // No hook has to fetch, since the answer is already cached. "off" is what the queue takes as
  // confirmed when the first change comes.
  queries.setQueryData<Access>(queryKey, { name: "Acme", hosts: "off" });
  const refresh = vi.spyOn(queries, "invalidateQueries");
  const requests: { readonly value: string; readonly answer: (error?: Error) => void }[] = [];
  // Each call mounts another screen on the same client, so its cache and its changes outlive an
  // unmount.
  const open = () =>
    renderHook(
      () =>
        useInstantSetting<Access, string>({
          queryKey,
          name: "hosts",
          get: ({ hosts }) => hosts,
          set: (data, hosts) => ({ ...data, hosts }),
          send: (value) =>
            new Promise<void>((resolve, reject) => {
              requests.push({ value, answer: (error) => (error ? reject(error) : resolve()) });
            }),
        }),
      {
        wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider>,
      },
    );
  return {
    queries,
    requests,
    refresh,
    open,
    shown: () => queries.getQueryData<Access>(queryKey)?.hosts,
    answer: async (index: number, error?: Error) => {
      // The exact length also proves the queue: had request 1 gone out before request 0 was
      // answered, waiting for length 1 would fail.
      await waitFor(() => expect(requests).toHaveLength(index + 1));
      await act(async () => requests[index]!.answer(error));
    },
  };
}

const busy = new Error("busy");

test("quick changes show at once, go out one by one, and an early failure leaves the later choice", async () => {
  const { open, requests, refresh, shown, answer } = setUp();
  const { result } = open();
  const onSaved = vi.fn();
  await act(async () => {
    for (const value of ["common", "off", "full"]) result.current.change(value, () => onSaved(value));
  });
  expect(shown()).toBe("full");
  // All three changes have already reached the cache, but "off" and "full" wait for the answer to
  // "common".
  expect(requests.map(({ value }) => value)).toEqual(["common"]);
  await answer(0);
  await answer(1, busy);
  expect(shown()).toBe("full");
  expect(result.current.isSaving).toBe(true);
  // A read now could bring an older value over "full", so it has to wait until no change is left.
  expect(refresh).not.toHaveBeenCalled();
  await answer(2);
  await waitFor(() => expect(result.current).toMatchObject({ isSaving: false, isSaved: true, error: null }));
  expect(refresh).toHaveBeenCalledOnce();
  // "off" failed, so its callback never ran.
  expect(onSaved.mock.calls).toEqual([["common"], ["full"]]);
});

test.each([
  { title: "two failures in a row", answers: [busy, busy], left: "off" },
  { title: "a success and a failure", answers: [undefined, busy], left: "common" },
])("$title leave what the service has", async ({ answers, left }) => {
  const { open, shown, answer } = setUp();
  const { result } = open();
  act(() => result.current.change("common"));
  act(() => result.current.change("full"));
  expect(shown()).toBe("full");
  // The first change set confirmed to "off", and the second kept that. A success here raises it to
  // "common", which is then what the failure of "full" goes back to.
  await answer(0, answers[0]);
  await answer(1, answers[1]);
  await waitFor(() => expect(result.current).toMatchObject({ isSaving: false, error: busy }));
  expect(shown()).toBe(left);
});

test("a change goes on after its screen was left, and the next one there joins its queue", async () => {
  const { open, shown, answer, requests } = setUp();
  const first = open();
  await act(async () => first.result.current.change("common"));
  first.unmount();
  const { result } = open();
  // The new screen sent nothing itself; it sees the pending change of the first one through the
  // shared client.
  expect(result.current.isSaving).toBe(true);
  await act(async () => result.current.change("full"));
  expect(requests).toHaveLength(1);
  await answer(0, busy);
  await answer(1, busy);
  // Going back to "common", which showed when the second screen opened, would be wrong: the
  // service never confirmed it.
  await waitFor(() => expect(shown()).toBe("off"));
});

test("a change whose answer got lost isn't called undone once the service shows it", async () => {
  const { queries, open, answer } = setUp();
  const { result, rerender } = open();
  act(() => result.current.change("full"));
  await answer(0, busy);
  await waitFor(() => expect(result.current.error).toBe(busy));
  queries.setQueryData<Access>(queryKey, { name: "Acme", hosts: "full" });
  // The hook reads the cache while it renders and doesn't subscribe to it, hence the explicit
  // render.
  rerender();
  expect(result.current.error).toBeNull();
});

test("an answer on its way doesn't undo a choice", async () => {
  const { queries, open, shown } = setUp();
  const fetching = queries.fetchQuery<Access>({
    queryKey,
    queryFn: async ({ signal }) => {
      // Taking the signal lets the cancel abort this read, which otherwise would never end.
      await new Promise((resolve) => signal.addEventListener("abort", resolve));
      return { name: "Acme", hosts: "off" };
    },
  });
  const { result } = open();
  await act(async () => result.current.change("common"));
  // The read may reject because it was cancelled, which isn't what is tested here.
  await fetching.catch(() => {});
  expect(shown()).toBe("common");
});
