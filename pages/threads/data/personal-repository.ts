import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { useMainSessionQuery } from "./session-queries.ts";

interface PersonalRepository {
  /** Empty until it is known. */
  readonly id: string;
  readonly pending: boolean;
  readonly error: unknown;
  readonly retry: () => void;
  readonly retrying: boolean;
}

const notSetUp = new ConnectError("Your files couldn’t be set up.", Code.Unavailable);

/** The repository with the person's own files. Asking for the main chat makes the service set it up. */
export function usePersonalRepository(workspaceId: string): PersonalRepository {
  const id = usePersonalRepositoryId(workspaceId);
  const isMissing = workspaceId !== "" && id === "";
  const chat = useQuery({
    ...useMainSessionQuery(workspaceId),
    enabled: isMissing,
    // Once the id is known, changes of the chat don't matter here, and must not draw anything anew.
    ...(isMissing ? {} : { notifyOnChangeProps: [] }),
  });
  const chatArrivedAt = isMissing ? chat.dataUpdatedAt : 0;
  const listError = useListAfter(chatArrivedAt);
  const error = isMissing ? (chat.error ?? listError) : undefined;
  return {
    id,
    pending: isMissing && !error,
    error,
    retry: () => void chat.refetch(),
    retrying: isMissing && chat.isFetching,
  };
}

/** Reads the list of workspaces anew after the chat came, and gives what went wrong when the id is still missing. */
function useListAfter(chatArrivedAt: number): unknown {
  const cache = useQueryClient();
  const [outcome, setOutcome] = useState<{ readonly at: number; readonly error: unknown }>();
  useEffect(() => {
    if (!chatArrivedAt) return undefined;
    let isCurrent = true;
    const refresh = async (): Promise<void> => {
      const { queryKey } = workspacesQuery;
      // The answer to a read that is already under way may be older than the files. It is awaited, then the list is
      // read anew.
      if (cache.isFetching({ queryKey, exact: true }))
        await cache.refetchQueries({ queryKey, exact: true }, { cancelRefetch: false });
      await cache.invalidateQueries({ queryKey, exact: true }, { cancelRefetch: false });
      if (isCurrent)
        setOutcome({ at: chatArrivedAt, error: cache.getQueryState(queryKey)?.error ?? notSetUp });
    };
    void refresh();
    return () => {
      isCurrent = false;
    };
  }, [cache, chatArrivedAt]);
  return outcome?.at === chatArrivedAt ? outcome.error : undefined;
}

/** The same as far as it is known; nobody is asked for it. */
export function usePersonalRepositoryId(workspaceId: string): string {
  const { data = "" } = useQuery({
    ...workspacesQuery,
    select: ({ workspaces }) =>
      workspaces.find((workspace) => workspace.id === workspaceId)?.personalRepositoryId ?? "",
  });
  return data;
}
