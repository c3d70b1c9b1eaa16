import { queryOptions, type QueryState } from "@tanstack/react-query";
import { retryAfterMs } from "~/packages/agreed/retry-after.ts";
import type { GetSessionResponse } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { trackMediaToken } from "~/pages/platform/media.ts";
import { authClient } from "./clients/auth.ts";
import { organizationClient } from "./clients/organization.ts";
import { workspaceClient } from "./clients/workspace.ts";
import { isTransientError } from "./errors.ts";
import { queryKeys } from "./query-keys.ts";

const shared = { staleTime: 30_000, retry: false, enabled: typeof window !== "undefined" } as const;

const sessionListeners = new Set<(userId: string) => void>();

/** Runs the listener with whoever is signed in (empty for nobody), before any screen hears of it. */
export function onSession(listener: (userId: string) => void): () => void {
  sessionListeners.add(listener);
  return () => void sessionListeners.delete(listener);
}

/** Who is signed in. It looks after itself: no screen needs to fetch it again. */
export const sessionQuery = queryOptions({
  ...shared,
  queryKey: queryKeys.auth(),
  queryFn: async () => {
    const session = await trackMediaToken(authClient.getSession({}));
    for (const listener of sessionListeners) listener(session.user?.id ?? "");
    return session;
  },
  refetchInterval: (query) => sessionRefetchInterval(query.state),
  refetchIntervalInBackground: true,
});

export const organizationsQuery = queryOptions({
  ...shared,
  queryKey: queryKeys.organizations(),
  queryFn: () => organizationClient.listOrganizations({}),
  // Without it, nobody knows whether there are Spaces.
  refetchInterval: ({ state: { status, errorUpdateCount } }) =>
    status === "error" && backoffMs(errorUpdateCount),
});

export const workspacesQuery = queryOptions({
  ...shared,
  queryKey: queryKeys.workspaces(),
  queryFn: () => workspaceClient.listWorkspaces({}),
});

/** The person still has steps of the onboarding before them. */
export function needsOnboarding(
  session: Pick<GetSessionResponse, "needsOnboarding" | "needsIntroduction">,
): boolean {
  return session.needsOnboarding || session.needsIntroduction;
}

const restrictedIntervalMs = 60_000;
/** As long as a media token is trusted. */
const ordinaryIntervalMs = 45 * 60_000;
const firstBackoffMs = 5000;
const longestBackoffMs = 60_000;

let errorsAtLastSuccess = 0;

export function sessionRefetchInterval(state: QueryState<GetSessionResponse>): number {
  if (state.status === "success") errorsAtLastSuccess = state.errorUpdateCount;
  if (state.data?.restricted) return restrictedIntervalMs;
  if (state.status !== "error") return ordinaryIntervalMs;
  const held = retryAfterMs(state.error);
  if (held !== undefined) return held;
  if (!state.data || !isTransientError(state.error)) return ordinaryIntervalMs;
  const failures = Math.max(state.errorUpdateCount - errorsAtLastSuccess, 1);
  // Keeps many apps from asking at once. Not by chance, but by the time of the failure: this runs on every render, and
  // must give the same interval each time.
  const spread = 0.8 + (state.errorUpdatedAt % 1000) / 2500;
  return backoffMs(failures) * spread;
}

/** How long to wait after so many failures. */
export function backoffMs(failures: number): number {
  return Math.min(firstBackoffMs * 2 ** (failures - 1), longestBackoffMs);
}
