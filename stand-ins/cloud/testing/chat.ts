import { randomUUID } from "node:crypto";
import type { MessageInitShape } from "@bufbuild/protobuf";
import type { Client } from "@connectrpc/connect";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import type {
  Delta,
  Entry,
  SendMessageRequestSchema,
  Session,
  View,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { clientOf, signIn } from "./client.ts";

type Request = Omit<MessageInitShape<typeof SendMessageRequestSchema>, "$typeName">;

const workspaceId = sampleWorkspaces[0].id;

/** A person's main chat, followed as the app follows it. */
export type Chat = {
  readonly sessions: Client<typeof SessionService>;
  readonly session: Session;
  readonly entries: Entry[];
  readonly deltas: Delta[];
  readonly views: View[];
  readonly send: (text: string, request?: Request) => Promise<string>;
  /** Waits until what was received fits. */
  readonly until: (fits: (chat: Chat) => boolean) => Promise<void>;
  readonly answered: () => Promise<void>;
  readonly texts: () => readonly string[];
  readonly leave: () => void;
};

export async function openChat(origin: string, token?: string): Promise<Chat> {
  const sessions = clientOf(SessionService, origin, token ?? (await signIn(origin)));
  const { session } = await sessions.getMainSession({ workspaceId });
  const sessionId = session!.id;
  const leaving = new AbortController();
  const waiting = new Set<() => void>();
  const chat: Chat = {
    sessions,
    session: session!,
    entries: [],
    deltas: [],
    views: [],
    send: async (text, request = {}) => {
      const requestId = request.requestId ?? randomUUID();
      await sessions.sendMessage({ workspaceId, sessionId, text, ...request, requestId });
      return requestId;
    },
    until: (fits) =>
      new Promise((resolve) => {
        const look = () => {
          if (!fits(chat)) return;
          waiting.delete(look);
          resolve();
        };
        waiting.add(look);
        look();
      }),
    answered: () =>
      chat.until(
        ({ views, entries }) =>
          entries.at(-1)?.body.case === "turnOutcome" && views.at(-1)?.session?.turn?.state === "terminal",
      ),
    texts: () =>
      chat.entries.flatMap(({ body }) =>
        body.case === "message" && body.value.text ? [`${body.value.role}: ${body.value.text}`] : [],
      ),
    leave: () => leaving.abort(),
  };
  const read = async () => {
    const stream = sessions.watchSession(
      { workspaceId, sessionId, replay: true },
      { signal: leaving.signal },
    );
    for await (const { body } of stream) {
      if (body.case === "entries") chat.entries.push(...body.value.entries);
      if (body.case === "delta") chat.deltas.push(body.value);
      if (body.case === "view") chat.views.push(body.value);
      for (const look of waiting) look();
    }
  };
  void read().catch(() => undefined);
  await chat.until(({ views }) => views.length > 0);
  return chat;
}
