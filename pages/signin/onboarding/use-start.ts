import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import type { StartOnboardingResponse } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { userClient } from "~/pages/api/clients/user.ts";
import { sessionQuery } from "~/pages/api/queries.ts";

interface Start {
  readonly start: () => Promise<StartOnboardingResponse>;
  /** Lets the service read the person's site. It never fails, as nothing depends on it. */
  readonly site: () => Promise<unknown>;
}

/** Begins the onboarding with the service, early enough that the interview finds everything ready. */
export function useStart(isDue: boolean): Start {
  const queries = useQueryClient();
  const [calls] = useState((): Start => {
    const start = once(async () => {
      const answer = await userClient.startOnboarding({});
      // The session learns of the new organization, which the interview invites people to and buys a plan for.
      void queries.invalidateQueries({ queryKey: sessionQuery.queryKey });
      return answer;
    });
    const site = once(async () => {
      await start();
      await userClient.readOnboardingSite({});
    });
    return { start, site: () => site().catch(() => {}) };
  });
  useEffect(() => {
    if (isDue) void calls.site();
  }, [isDue, calls]);
  return calls;
}

/** One call serves everybody who asks; after a failure the next one asks again. */
function once<Answer>(call: () => Promise<Answer>): () => Promise<Answer> {
  let answer: Promise<Answer> | undefined;
  return () =>
    (answer ??= call().catch((error: unknown) => {
      answer = undefined;
      throw error;
    }));
}
