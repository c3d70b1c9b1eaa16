import type { Entry, InputKind, PresentedFile, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { LiveValue } from "./live-value.ts";

/** An agent's message that is being written. */
export interface StreamingText {
  readonly turnId: string;
  readonly messageId: string;
  readonly attempt: string;
  /** The last piece that went in. */
  readonly seq: bigint;
  readonly text: string;
}

/** The arguments of a tool call that are being written. */
export interface ToolInputDraft {
  readonly turnId: string;
  readonly messageId: string;
  readonly attempt: string;
  readonly seq: bigint;
  readonly callId: string;
  readonly kind: InputKind;
  readonly json: string;
  /** As much of `json` as can be read. */
  readonly value: unknown;
  /** A piece went missing, so that the text can't be trusted. */
  readonly lost: boolean;
  /** The call is in the log, and `json` holds its final arguments. */
  readonly logged: boolean;
}

/** What of a thread isn't in its log. A part that did not change keeps its identity. */
export interface ThreadLiveState {
  readonly view: View | undefined;
  /** By message, until the message is logged. */
  readonly streaming: ReadonlyMap<string, StreamingText>;
  /** By call. */
  readonly inputs: ReadonlyMap<string, ToolInputDraft>;
  /** Calls whose arguments were watched, without a gap, before they were logged. */
  readonly sawInput: ReadonlySet<string>;
  /** Attempts of which a piece went missing. */
  readonly broken: ReadonlySet<string>;
  /** Calls that have started and neither ended nor been answered. */
  readonly running: ReadonlySet<string>;
  /** The notice of a stream that fails; empty when all is well. */
  readonly error: string;
  /** The stream ended for good. */
  readonly rejected: boolean;
  /** The person asked for a new connection, which is under way. */
  readonly trying: boolean;
  /** The log has caught up and the view is current. */
  readonly loaded: boolean;
  /** The thread may be drawn. */
  readonly shown: boolean;
}

export const emptyThread: ThreadLiveState = {
  view: undefined,
  streaming: new Map(),
  inputs: new Map(),
  sawInput: new Set(),
  broken: new Set(),
  running: new Set(),
  error: "",
  rejected: false,
  trying: false,
  loaded: false,
  shown: false,
};

const noEntries: readonly Entry[] = [];

/** The log as far as it was read, oldest first. */
export function entriesValue(workspaceId: string, sessionId: string): LiveValue<readonly Entry[]> {
  return { queryKey: queryKeys.threadEntries(workspaceId, sessionId), initial: noEntries };
}

/** The service has entries before the first one here. */
export function earlierValue(workspaceId: string, sessionId: string): LiveValue<boolean> {
  return { queryKey: queryKeys.threadEarlier(workspaceId, sessionId), initial: false };
}

export function liveStateValue(workspaceId: string, sessionId: string): LiveValue<ThreadLiveState> {
  return { queryKey: queryKeys.threadLive(workspaceId, sessionId), initial: emptyThread };
}

export function presentedValue(
  workspaceId: string,
  sessionId: string,
): LiveValue<readonly PresentedFile[] | undefined> {
  return { queryKey: queryKeys.threadPresented(workspaceId, sessionId), initial: undefined };
}
