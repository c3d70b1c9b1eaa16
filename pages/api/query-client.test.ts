/*
 * Checks when `AppQueryClient` tries a failed query again, and what it reads anew after a change
 * or a refusal. `failing` and `invitations` each build a fresh client with a scripted query; a
 * test then moves the fake clock and compares the attempts or the cached data. Whether a query is
 * watched decides much of the outcome, so the tests subscribe an observer only where the case
 * needs one.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryObserver, type QueryObserverOptions } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { AppQueryClient } from "./query-client.ts";
import { queryKeys } from "./query-keys.ts";
import { wait } from "./wait.ts";

// The fake clock also drives `Date.now()`, so attempts fall on exact milliseconds.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const broken = new ConnectError("broken", Code.Unavailable);
const later = (seconds: number, errorCode = "") =>
  new ConnectError("later", Code.Unavailable, {
    "retry-after": String(seconds),
    "x-zumo-error-code": errorCode,
  });

/** A query that fails with each of the errors in turn and then succeeds. */
function failing(errors: readonly Error[], options: Partial<QueryObserverOptions> = {}) {
  const client = new AppQueryClient();
  onTestFinished(() => client.clear());
  const startedAt = Date.now();
  const attempts: number[] = [];
  const query = {
    queryKey: ["folder"],
    queryFn: () => {
      attempts.push(Date.now() - startedAt);
      // Past the end of the list there is no error, so that attempt succeeds.
      const error = errors[attempts.length - 1];
      return error ? Promise.reject(error) : Promise.resolve("files");
    },
    ...options,
  };
  const watch = () => onTestFinished(new QueryObserver(client, query).subscribe(() => undefined));
  return { client, query, attempts, watch, state: () => client.getQueryState(["folder"]) };
}

test("waits as the service asks without using up the ordinary retries", async () => {
  // The last error arrives with a failure count of 5. Two of those were waits the service asked
  // for, which leaves 3, and 3 is no longer below the three default retries.
  const { attempts, watch, state } = failing([later(3), broken, later(10), broken, broken, broken]);
  watch();
  await vi.advanceTimersByTimeAsync(60_000);
  // 3 s as asked, 1 s, 10 s as asked, 2 s and 4 s; the fourth ordinary failure is the last.
  expect(attempts).toEqual([0, 3000, 4000, 14_000, 16_000, 20_000]);
  expect(state()).toMatchObject({ status: "error" });
});

/** A list that takes a second to read, and tells who was invited when that began. */
function invitations() {
  const client = new AppQueryClient();
  onTestFinished(() => client.clear());
  let invited = "nobody";
  const query = {
    queryKey: ["invitations"],
    queryFn: async () => {
      const read = invited;
      await wait(1000);
      return read;
    },
    staleTime: Infinity,
  };
  const invite = (name: string): void => {
    invited = name;
  };
  return { client, query, invite };
}

test("what changes while a list is read for the first time is in the list", async () => {
  const { client, query, invite } = invitations();
  onTestFinished(new QueryObserver(client, query).subscribe(() => undefined));
  await vi.advanceTimersByTimeAsync(500);
  invite("Noor");
  // The first reading isn't cancelled: it ends at 1000 ms with the old name, and its success would
  // clear the mark of being stale. So the client reads once more afterwards, and the promise
  // settles only after that second reading, at 2000 ms.
  const refreshed = client.invalidateQueries({ queryKey: query.queryKey });
  await vi.advanceTimersByTimeAsync(500);
  expect(client.getQueryData(query.queryKey)).toBe("nobody");
  await vi.advanceTimersByTimeAsync(1000);
  await refreshed;
  expect(client.getQueryData(query.queryKey)).toBe("Noor");
});

test("a list that was asked for ahead of a change is read again once it shows", async () => {
  const { client, query, invite } = invitations();
  void client.prefetchQuery(query);
  await vi.advanceTimersByTimeAsync(500);
  invite("Noor");
  // Nobody watches, so this doesn't wait for the reading under way. The client marks the query
  // stale once that reading has ended; otherwise the endless `staleTime` would let the observer
  // below keep “nobody”.
  await client.invalidateQueries({ queryKey: query.queryKey });
  await vi.advanceTimersByTimeAsync(500);
  onTestFinished(new QueryObserver(client, query).subscribe(() => undefined));
  await vi.advanceTimersByTimeAsync(1000);
  expect(client.getQueryData(query.queryKey)).toBe("Noor");
});

test("who is refused for want of a right has their rights read anew", async () => {
  const { client, attempts, watch } = failing([], { queryKey: queryKeys.organizations() });
  watch();
  await vi.advanceTimersByTimeAsync(1000);
  const refuse = (code: Code) =>
    client
      .getMutationCache()
      .build(client, { mutationFn: () => Promise.reject(new ConnectError("No", code)) })
      .execute(undefined)
      .catch(() => undefined);
  await refuse(Code.InvalidArgument);
  // Only this refusal reads the organizations again. Together with the first reading that makes
  // two attempts; the refused billing query below adds the third, by way of the query cache.
  await refuse(Code.PermissionDenied);
  await vi.advanceTimersByTimeAsync(1000);
  expect(attempts).toHaveLength(2);
  const read = client.fetchQuery({
    queryKey: queryKeys.billing("tidewater"),
    queryFn: () => Promise.reject(new ConnectError("No", Code.PermissionDenied)),
    retry: false,
  });
  await read.catch(() => undefined);
  await vi.advanceTimersByTimeAsync(1000);
  expect(attempts).toHaveLength(3);
});

test("who is refused the list of their rights isn’t asked for it without end", async () => {
  const no = new ConnectError("Your Zumo account is restricted.", Code.PermissionDenied);
  const options = { queryKey: queryKeys.organizations(), retry: false };
  // If a refusal of this very list had it read anew, each refusal would bring on the next, and the
  // further errors would show up as attempts.
  const { attempts, watch } = failing([no, no, no, no], options);
  watch();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(attempts).toEqual([0]);
});

test("starts counting afresh with every fetch", async () => {
  const { client, attempts, watch } = failing([
    later(3),
    later(3),
    broken,
    broken,
    broken,
    broken,
    broken,
    broken,
  ]);
  watch();
  await vi.advanceTimersByTimeAsync(60_000);
  // The first fetch used six attempts and left two uncounted waits behind. If those weren't
  // forgotten, the second retry would count as 1 − 2 = −1 and come after 500 ms instead of 2 s.
  void client.refetchQueries();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(attempts.slice(6)).toEqual([60_000, 61_000, 63_000]);
});

test.each([
  ["nobody watches the query", later(3), false, [0, 1000]],
  ["the app is too old", later(3, "app_update_required"), true, [0, 1000]],
  ["somebody waits for the answer", later(3), true, [0, 3000]],
])("when %s", async (_, error, watched, times) => {
  const { client, query, attempts, watch } = failing([error]);
  if (watched) watch();
  else void client.prefetchQuery(query);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(attempts).toEqual(times);
});

test("a query without retries still comes back when the service asks", async () => {
  // The request to come back is looked at before `retry`, so `false` doesn't stop it.
  const { watch, state } = failing([later(3)], { retry: false });
  watch();
  await vi.advanceTimersByTimeAsync(3000);
  expect(state()).toMatchObject({ status: "success" });
});

test("a query without retries asks again when its call was lost, and takes the first answer", async () => {
  // The `TypeError` as its cause marks the call as lost, so it is repeated after 300 ms. The plain
  // error that follows counts as an answer and ends the query.
  const lost = new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError("Failed to fetch"));
  const { attempts, watch, state } = failing([lost, broken], { retry: false });
  watch();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(attempts).toHaveLength(2);
  expect(state()).toMatchObject({ status: "error", error: broken });
});

test("an awaited fetch fails at once instead of waiting with the query", async () => {
  const error = later(600);
  const { client, query, watch, state } = failing([error]);
  watch();
  // Shares the fetch that the observer began. Only this promise rejects; the query goes on waiting
  // its 600 s.
  await expect(client.fetchQuery(query)).rejects.toBe(error);
  expect(state()).toMatchObject({ fetchStatus: "fetching" });
});

test("an awaited fetch goes on when the view leaves that shares its query", async () => {
  const client = new AppQueryClient();
  onTestFinished(() => client.clear());
  const queryFn = async ({ signal }: { readonly signal: AbortSignal }) => {
    // Using the signal lets the query cancel its fetch when the last observer leaves. The observer
    // that `fetchQuery` adds for itself prevents that here.
    await wait(1000, signal);
    return "new";
  };
  const query = { queryKey: ["wallet"], queryFn };
  client.setQueryData(query.queryKey, "old");
  const leave = new QueryObserver(client, query).subscribe(() => undefined);
  const wallet = client.fetchQuery({ ...query, staleTime: 0 });
  leave();
  await vi.advanceTimersByTimeAsync(1000);
  await expect(wallet).resolves.toBe("new");
});
