import { type QueryState, useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { retryAfterMs } from "~/packages/agreed/retry-after.ts";
import type { GetSessionResponse } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { hasRetryAfter } from "~/pages/api/errors.ts";
import { backoffMs, sessionQuery, sessionRefetchInterval } from "~/pages/api/queries.ts";

const eagerSessionQuery = {
  ...sessionQuery,
  refetchInterval: ({ state }: { readonly state: QueryState<GetSessionResponse> }) =>
    state.status === "error" && !state.data && retryAfterMs(state.error) === undefined
      ? backoffMs(state.errorUpdateCount)
      : sessionRefetchInterval(state),
};

/** Who is signed in, for a page that can't go on without. Whoever waits there goes on as soon as the service can tell. */
export function useEagerSession() {
  const session = useQuery(eagerSessionQuery);
  // Each attempt begins without an error. Until it has led to something, people go on reading why the last one failed.
  const [lastError, setLastError] = useState(session.error);
  const isTold = !!session.data || hasRetryAfter(session.failureReason);
  const error = session.error ?? (isTold ? null : lastError);
  if (error !== lastError) setLastError(error);
  return { ...session, error };
}
