/*
 * Opens a thread of a running local cloud for a test and gathers what its stream brings. A loop in
 * the background connects again and again until the test leaves, and fills the entries, deltas and
 * view that the returned chat gives out. Waiting rests on the same data: after every message of
 * the stream, each open wait checks its condition again. Sending is a call of its own, and its
 * effects are seen through the stream.
 */
import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import type { MessageInitShape } from "@bufbuild/protobuf";
import type { Client } from "@connectrpc/connect";
import {
  type Delta,
  type Entry,
  type SendMessageRequestSchema,
  type Session,
  SessionService,
  type View,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { clientOf, signIn } from "./client.ts";

type Request = Omit<MessageInitShape<typeof SendMessageRequestSchema>, "$typeName">;

const workspaceId = sampleWorkspaces[0].id;

/** A thread, followed as the app follows it: from its cursor again whenever the connection breaks. */
export interface Chat {
  readonly sessions: Client<typeof SessionService>;
  readonly session: Session;
  readonly entries: readonly Entry[];
  /** Every piece that came in, once. */
  readonly deltas: readonly Delta[];
  /**
   * The last view received; `session` stays as it was when the chat was opened.
   */
  readonly view: () => View;
  /**
   * Counts each attempt to follow the thread, failed ones too.
   */
  readonly connections: () => number;
  /** Gives the request id. */
  readonly send: (text: string, request?: Request) => Promise<string>;
  /** Waits until what was received fits. */
  readonly until: (fits: () => boolean) => Promise<void>;
  /** Waits until the agent has read the last message and ended its turn. */
  readonly answered: () => Promise<void>;
  /** What was said, each with who said it. */
  readonly texts: () => readonly string[];
  readonly leave: () => void;
}

interface Place {
  readonly token?: string;
  readonly sessionId?: string;
}

/** Follows a thread; the main chat of the first sample person when none is named. */
export async function openChat(origin: string, place: Place = {}): Promise<Chat> {
  const sessions = clientOf(SessionService, origin, place.token ?? (await signIn(origin)));
  const { session } = place.sessionId
    ? await sessions.getSession({ workspaceId, sessionId: place.sessionId })
    : await sessions.getMainSession({ workspaceId });
  const sessionId = session!.id;
  const leaving = new AbortController();
  const waiting = new Set<() => void>();
  const entries: Entry[] = [];
  const deltas: Delta[] = [];
  let view: View | undefined;
  let connections = 0;
  let lastSent = "";

  const read = async () => {
    connections += 1;
    // The cursor is the seq of the last entry held: once 7n has come, the next connection asks for
    // what follows 7n.
    const afterSeq = entries.at(-1)?.seq ?? 0n;
    const request = { workspaceId, sessionId, afterSeq, replay: true };
    for await (const { body } of sessions.watchSession(request, { signal: leaving.signal })) {
      if (body.case === "entries") entries.push(...body.value.entries);
      if (body.case === "delta" && !deltas.some((one) => isSame(one, body.value))) deltas.push(body.value);
      if (body.case === "view") view = body.value;
      for (const look of waiting) look();
    }
  };
  const follow = async () => {
    while (!leaving.signal.aborted) {
      // An error ends this connection only. The next one starts 5 ms later, also after a stream
      // that ended normally.
      await read().catch(() => undefined);
      await wait(5);
    }
  };
  const until: Chat["until"] = (fits) =>
    new Promise((resolve) => {
      const look = () => {
        if (!fits()) return;
        waiting.delete(look);
        resolve();
      };
      // Added before the first look, so that a condition that already holds takes itself out
      // again. There is no time limit: a condition that never fits waits forever.
      waiting.add(look);
      look();
    });
  void follow();
  // `view()` counts on a view being there, so the chat isn't given out before the first one.
  await until(() => view !== undefined);
  return {
    sessions,
    session: session!,
    entries,
    deltas,
    view: () => view!,
    connections: () => connections,
    send: async (text, request = {}) => {
      const requestId = request.requestId ?? randomUUID();
      // Set before the call, so that `answered` doesn't settle on the previous turn while this
      // message is under way.
      lastSent = requestId;
      await sessions.sendMessage({ workspaceId, sessionId, text, ...request, requestId });
      return requestId;
    },
    until,
    answered: () =>
      until(
        () =>
          entries.at(-1)?.body.case === "turnOutcome" &&
          (!lastSent || entries.some(({ body }) => isMessage(body, lastSent))) &&
          view?.session?.turn?.state === "terminal" &&
          view.submissions.length === 0,
      ),
    texts: () =>
      entries.flatMap(({ body }) =>
        body.case === "message" && body.value.text ? [`${body.value.role}: ${body.value.text}`] : [],
      ),
    leave: () => leaving.abort(),
  };
}

function isMessage(body: Entry["body"], messageId: string): boolean {
  return body.case === "message" && body.value.messageId === messageId;
}

/**
 * The same piece can come again after a reconnect. Seq 5n of attempt 1 is kept once, while 5n of
 * attempt 2 is a new piece. Pieces with seq 0n never count as the same, so all of them are kept.
 */
function isSame(one: Delta, other: Delta): boolean {
  return one.seq > 0n && one.seq === other.seq && one.attempt === other.attempt;
}
