import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useState } from "react";
import type { GetSessionResponse } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { sessionQuery } from "~/pages/api/queries.ts";

type IsThere = (session: GetSessionResponse) => boolean;

/** A way out of what a person works in, which can be taken again when it failed. */
interface Leaving {
  readonly leave: (change: () => Promise<unknown>, load: () => unknown) => void;
  readonly retry: () => void;
  readonly error: unknown;
}

/**
 * The way into another organization. When the answer to the switch got lost, the session tells whether the person is
 * there, and the way goes on.
 */
export function useSwitching({ leave, retry, error }: Leaving) {
  const queries = useQueryClient();
  /** Where a switch led that seems to have failed. */
  const [missed, setMissed] = useState<IsThere>();
  const { data: session } = useQuery({ ...sessionQuery, enabled: false });
  const hasArrived = !!error && !!session && !!missed?.(session);
  const goOn = useEffectEvent(retry);
  useEffect(() => {
    if (hasArrived) goOn();
  }, [hasArrived]);

  return (isThere: IsThere, change: () => Promise<unknown>, load: () => unknown): void => {
    let isAgain = false;
    leave(async () => {
      setMissed(undefined);
      const told = isAgain && queries.getQueryData(sessionQuery.queryKey);
      if (told && isThere(told)) return;
      isAgain = true;
      try {
        await change();
      } catch (failure) {
        setMissed(() => isThere);
        void queries.invalidateQueries({ queryKey: sessionQuery.queryKey });
        throw failure;
      }
    }, load);
  };
}
