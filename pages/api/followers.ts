/*
 * Follows a session's log, a process's output, a workspace's sessions and the inbox. Each function
 * keeps its cursor outside the callback that it gives to followStream, so the cursor survives a
 * break and the next connection asks for what comes after it. Messages only move a cursor up. For
 * sessions and workspaces, olderStateCheck can set it back to 0 and end the attempt, after which
 * everything is read again from the start.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import type { WatchInboxResponse } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import type {
  Delta,
  Session,
  SessionEntries,
  View,
  WatchOutputRequestSchema,
  WatchOutputResponse,
  WatchSessionRequestSchema,
  WatchWorkspaceRequestSchema,
  WatchWorkspaceResponse,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { notificationClient } from "./clients/notification.ts";
import { sessionClient } from "./clients/session.ts";
import { followStream, type FollowCallbacks } from "./follow-stream.ts";
import { readStream } from "./read-stream.ts";

// Each follower keeps one stream of the service open until its signal aborts, and resumes where it broke off.

interface Resuming extends FollowCallbacks {
  /** The service came back with an older state than was seen here: everything follows anew, from the start. */
  readonly startsOver?: () => void;
}

interface SessionFollower extends Resuming {
  /** Before every connection. */
  readonly connecting?: () => void;
  /** Each entry comes once, however often the stream is opened again. */
  readonly entries: (message: SessionEntries) => void;
  /**
   * Views and deltas have no part in the cursor and are passed on as they come.
   */
  readonly view: (view: View) => void;
  readonly delta: (delta: Delta) => void;
}

export function followSession(
  request: MessageInitShape<typeof WatchSessionRequestSchema>,
  signal: AbortSignal,
  follower: SessionFollower,
  client: Pick<typeof sessionClient, "watchSession"> = sessionClient,
): Promise<void> {
  let cursor = request.afterSeq ?? 0n;
  const startOver = (): void => {
    cursor = 0n;
    follower.startsOver?.();
  };
  return followStream(signal, follower, async (attempt, heard) => {
    follower.connecting?.();
    // Holds the cursor that this connection began with; later moves don't change what it compares
    // against.
    const check = olderStateCheck(cursor, startOver);
    // A tail is asked for only when reading from the start, which includes the attempt after
    // starting over.
    const tail = cursor === 0n ? (request.tail ?? 0) : 0;
    const stream = client.watchSession({ ...request, afterSeq: cursor, tail }, { signal: attempt });
    await readStream(stream, attempt, heard, ({ body }) => {
      switch (body.case) {
        case "entries": {
          // May throw, so it runs before the cursor moves and before the follower sees entries of
          // an older state.
          check(body.value.caughtUp, body.value.nextSeq);
          // Has to use the cursor before it moves: at 4, entries 4 and 5 leave 5, but with the
          // cursor already at 5 nothing would be left.
          const entries = body.value.entries.filter(({ seq }) => seq > cursor);
          cursor = larger(cursor, body.value.nextSeq);
          follower.entries({ ...body.value, entries });
          return;
        }
        case "view":
          follower.view(body.value);
          return;
        case "delta":
          follower.delta(body.value);
          return;
        case undefined:
          return;
        default:
          // Type checking fails here when a new kind of body isn't handled above; at run time such
          // a message is ignored.
          body satisfies never;
      }
    });
  });
}

interface OutputFollower extends FollowCallbacks {
  readonly output: (message: WatchOutputResponse) => void;
}

/** Follows a process's output from its start to its end. */
export function followOutput(
  request: MessageInitShape<typeof WatchOutputRequestSchema>,
  signal: AbortSignal,
  follower: OutputFollower,
  client: Pick<typeof sessionClient, "watchOutput"> = sessionClient,
): Promise<void> {
  // Joined with the caller's signal, so the end of the process stops followStream as quietly as
  // leaving does, with no retry and no rejection.
  const ended = new AbortController();
  // Output is read from 0 even if the request names an offset, because the cursor replaces it.
  let cursor = 0n;
  return followStream(AbortSignal.any([signal, ended.signal]), follower, async (attempt, heard) => {
    const stream = client.watchOutput({ ...request, afterOffset: cursor }, { signal: attempt });
    await readStream(stream, attempt, heard, (message) => {
      cursor = larger(cursor, message.endOffset);
      follower.output(message);
      // After the output call, so that the last message still reaches the follower.
      if (message.ended) ended.abort();
    });
  });
}

interface WorkspaceFollower extends Resuming {
  readonly changed: (
    sessions: readonly Session[],
    caughtUp: boolean,
    message: WatchWorkspaceResponse,
  ) => void;
}

export function followWorkspace(
  request: MessageInitShape<typeof WatchWorkspaceRequestSchema>,
  signal: AbortSignal,
  follower: WorkspaceFollower,
  client: Pick<typeof sessionClient, "watchWorkspace"> = sessionClient,
): Promise<void> {
  let cursor = request.afterChange ?? 0n;
  const startOver = (): void => {
    cursor = 0n;
    follower.startsOver?.();
  };
  return followStream(signal, follower, async (attempt, heard) => {
    const check = olderStateCheck(cursor, startOver);
    // As with a session's tail, the limit counts only from the start; a resumed stream asks for
    // all changes after the cursor.
    const recent = cursor === 0n ? (request.recent ?? 0) : 0;
    const stream = client.watchWorkspace({ ...request, afterChange: cursor, recent }, { signal: attempt });
    await readStream(stream, attempt, heard, (message) => {
      check(message.caughtUp, message.nextChange);
      cursor = larger(cursor, message.nextChange);
      // Sessions aren't filtered by the cursor, and they are passed on before the stream has
      // caught up too; the flag tells which is the case.
      follower.changed(message.sessions, message.caughtUp, message);
    });
  });
}

interface InboxFollower extends FollowCallbacks {
  /** `first` marks the message that holds the whole inbox. */
  readonly changed: (message: WatchInboxResponse, first: boolean) => void;
}

export function followInbox(
  signal: AbortSignal,
  follower: InboxFollower,
  client: Pick<typeof notificationClient, "watchInbox"> = notificationClient,
): Promise<void> {
  let cursor = 0n;
  return followStream(signal, follower, async (attempt, heard) => {
    // Decided anew for each connection: if the stream broke before a message moved the cursor past
    // 0, the next one begins with the whole inbox again.
    let first = cursor === 0n;
    await readStream(
      client.watchInbox({ afterChange: cursor }, { signal: attempt }),
      attempt,
      heard,
      (message) => {
        cursor = larger(cursor, message.nextChange);
        follower.changed(message, first);
        first = false;
      },
    );
  });
}

/**
 * Ends an attempt that goes on after a number which the service hasn't reached: it would say nothing until it has. The
 * next attempt begins from the start.
 */
function olderStateCheck(cursor: bigint, startOver: () => void) {
  let isCaughtUp = false;
  return (caughtUp: boolean, next: bigint): void => {
    // Judges only the first caught-up message of a connection, since numbers before it may still
    // lag behind. After resuming from 40, a 12 there starts over, while 40 or more passes.
    if (!caughtUp || isCaughtUp) return;
    isCaughtUp = true;
    if (next >= cursor) return;
    // Resets the cursor before the throw ends the attempt. Aborted isn't a final code, so
    // followStream tries again, now from 0.
    startOver();
    throw new ConnectError("the service has an older state", Code.Aborted);
  };
}

/**
 * Math.max doesn't accept bigints.
 */
function larger(one: bigint, other: bigint): bigint {
  return one > other ? one : other;
}
