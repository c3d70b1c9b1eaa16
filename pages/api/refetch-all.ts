import type { QueryCache, QueryClient, QueryKey } from "@tanstack/react-query";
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

/** What tells of the person's rights. */
const rights = [queryKeys.organizations(), queryKeys.workspaces(), queryKeys.people()];

/**
 * Whoever is refused for want of a right saw a page or a button that wasn't theirs any more: an admin may have made them a
 * member, or removed them. What tells of their rights is read anew, unless that was refused itself.
 */
export function refetchAfterRefusal(client: QueryClient, error: unknown, refused?: QueryKey): void {
  if (!isPermissionDenied(error) || rights.some(([name]) => name === refused?.[0])) return;
  // A screen may be refused several things at once.
  for (const queryKey of rights) void client.invalidateQueries({ queryKey }, { cancelRefetch: false });
}

function isAnyTryingAgain(cache: QueryCache): boolean {
  return cache
    .getAll()
    .some(({ state }) => state.fetchStatus !== "idle" && state.fetchFailureReason !== null);
}
