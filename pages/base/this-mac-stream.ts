import { useEffect, useState } from "react";
import type {
  LocalComputer,
  LocalComputerSetup,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { followLocalComputer, followLocalComputerSetup } from "~/pages/api/follow-local-computer.ts";

/** This Mac as one of the person's computers, followed while enabled. */
export function useThisMacStream(enabled: boolean): {
  readonly mac: LocalComputer | undefined;
  readonly streamError: string;
} {
  const { latest, error } = useNewest(followLocalComputer, enabled);
  return { mac: latest, streamError: error };
}

/** The checks of this Mac's set-up, followed while enabled. */
export function useLocalComputerSetup(enabled: boolean): {
  readonly setup: LocalComputerSetup | undefined;
  readonly error: string;
} {
  const { latest, error } = useNewest(followLocalComputerSetup, enabled);
  return { setup: latest, error };
}

type Follow<Snapshot> = (
  signal: AbortSignal,
  follower: {
    readonly snapshot: (snapshot: Snapshot) => void;
    readonly retrying: (error: unknown) => void;
    readonly rejected: (error: unknown) => void;
  },
) => Promise<void>;

function useNewest<Snapshot>(follow: Follow<Snapshot>, enabled: boolean) {
  const [state, setState] = useState<{ readonly latest: Snapshot | undefined; readonly error: string }>({
    latest: undefined,
    error: "",
  });
  useEffect(() => {
    if (!enabled) return undefined;
    const following = new AbortController();
    const failed = (error: unknown) => setState(({ latest }) => ({ latest, error: errorMessage(error) }));
    void follow(following.signal, {
      snapshot: (latest) => setState({ latest, error: "" }),
      retrying: failed,
      rejected: failed,
    });
    return () => following.abort();
  }, [follow, enabled]);
  return { latest: state.latest, error: state.error };
}
