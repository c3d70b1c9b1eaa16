/*
 * Asks the local service which coding agents this Mac has, keeps those that are signed in or
 * installed, and remembers which of them the person turned off. The answer lives in a query and
 * the refusals in component state beside it, so looking again leaves the person's choice as it
 * was.
 */
import { useQuery } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import {
  type LocalAgentKind,
  LocalAgentState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { localComputerClient } from "~/pages/api/clients/local-computer.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";

/** The coding agents that could work on this Mac, and which of them the person lets. */
export function useAgentsChoice(enabled: boolean) {
  const { data, error, isFetching, refetch } = useAgentsCheck(enabled);
  // Holds refusals rather than choices, so an agent that a later check finds starts out chosen. A
  // kind that drops out of the answer stays in here but is left out of the returned list.
  const [declined, setDeclined] = useState<ReadonlySet<LocalAgentKind>>(new Set());
  const agents = data ?? [];
  return {
    agents,
    agentsAnswered: !!data,
    agentsError: data ? undefined : error,
    checkingAgents: isFetching,
    checkAgents: () => void refetch(),
    hasNoAgents: data?.length === 0,
    declined: agents.map(({ kind }) => kind).filter((kind) => declined.has(kind)),
    chosen: (kind: LocalAgentKind) => !declined.has(kind),
    pick: (kind: LocalAgentKind, chosen: boolean) =>
      setDeclined((kinds) => new Set(chosen ? [...kinds].filter((one) => one !== kind) : [...kinds, kind])),
  };
}

/** Whoever installs an agent comes back to this window, which looks again then. */
function useAgentsCheck(enabled: boolean) {
  const check = useQuery({
    queryKey: queryKeys.localAgents(),
    queryFn: async ({ signal }) => {
      const { agents } = await localComputerClient.checkLocalComputerAgents({}, { signal });
      const { SIGNED_IN, INSTALLED } = LocalAgentState;
      return agents.filter(({ state }) => state === SIGNED_IN || state === INSTALLED);
    },
    enabled,
    retry: false,
    refetchOnWindowFocus: false,
    gcTime: 0,
  });
  const { refetch } = check;
  useEffect(() => {
    if (!enabled) return undefined;
    // Without cancelRefetch: false, a focus during a running check would abort it and start over.
    const checkAgain = () => void refetch({ cancelRefetch: false });
    window.addEventListener("focus", checkAgain);
    return () => window.removeEventListener("focus", checkAgain);
  }, [enabled, refetch]);
  return check;
}
