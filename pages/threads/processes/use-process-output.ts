/*
 * Ties a followOutput call to the life of a React view. The effect starts it for one process with
 * an abort signal and callbacks, and its cleanup aborts that signal. A change of workspace,
 * session, process or client thus ends one follow and starts another.
 */
import { use, useEffect, useEffectEvent } from "react";
import type { WatchOutputResponse } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { followOutput } from "~/pages/api/followers.ts";
import { SessionClientContext } from "../session-client.ts";

export interface ProcessPlace {
  readonly workspaceId: string;
  readonly sessionId: string;
  /** Nothing is followed while it is empty. */
  readonly processId: string;
}

interface OutputListener {
  readonly output: (message: WatchOutputResponse) => void;
  readonly retrying?: () => void;
  readonly rejected?: () => void;
}

/** Follows what a process writes, from its beginning, for as long as the view is there. */
export function useProcessOutput(place: ProcessPlace, listener: OutputListener): void {
  const { workspaceId, sessionId, processId } = place;
  const client = use(SessionClientContext);
  // Effect events reach the listener of the latest render, so it can stay out of the dependencies:
  // a new listener object doesn't restart the follow.
  const onOutput = useEffectEvent((message: WatchOutputResponse) => listener.output(message));
  const onRetrying = useEffectEvent(() => listener.retrying?.());
  const onRejected = useEffectEvent(() => listener.rejected?.());
  useEffect(() => {
    if (!processId) return undefined;
    const leaving = new AbortController();
    const callbacks = { output: onOutput, retrying: onRetrying, rejected: onRejected };
    void followOutput({ workspaceId, sessionId, processId }, leaving.signal, callbacks, client);
    return () => leaving.abort();
  }, [workspaceId, sessionId, processId, client]);
}
