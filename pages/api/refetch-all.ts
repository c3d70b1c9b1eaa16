import type { QueryCache, QueryClient } from "@tanstack/react-query";
import { isPermissionDenied } from "./errors.ts";
import { queryKeys } from "./query-keys.ts";

/**
 * Makes every query stale. Settles when those on screen are fetched anew, or once one of them has failed: offline or
 * during maintenance they may go on trying for as long as they like, and whoever waits would be locked up with them.
 */
export async function refetchAll(client: QueryClient): Promise<void> {
  const cache = client.getQueryCache();
  const all = client.invalidateQueries();
  let stop: (() => void) | undefined;
  const failed = new Promise<void>((resolve) => {
    stop = cache.subscribe(() => isAnyTryingAgain(cache) && resolve());
  });
  await Promise.race([all.catch(() => {}), failed]);
  stop?.();
}

/**
 * Makes every query stale, and waits for the session alone: only it decides where to go. Everything else is read anew
 * behind the page that opens.
 */
export async function refetchBehindSession(client: QueryClient): Promise<void> {
  const queryKey = queryKeys.auth();
  void client.invalidateQueries({ predicate: (query) => query.queryKey[0] !== queryKey[0] });
  await client.invalidateQueries({ queryKey });
}

/**
 * Whoever is refused for want of a right saw a button that wasn't theirs any more: an admin may have made them a member, or
 * removed them. What tells of their rights is read anew, and the button goes.
 */
export function refetchAfterRefusal(client: QueryClient, error: unknown): void {
  if (!isPermissionDenied(error)) return;
  for (const queryKey of [queryKeys.organizations(), queryKeys.workspaces(), queryKeys.people()])
    void client.invalidateQueries({ queryKey });
}

function isAnyTryingAgain(cache: QueryCache): boolean {
  return cache
    .getAll()
    .some(({ state }) => state.fetchStatus !== "idle" && state.fetchFailureReason !== null);
}
