import { Code, ConnectError, createRouterTransport, type Transport } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  NotificationService,
  NotificationState,
  type WatchInboxRequest,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Banner, BannerAction, FromEngine, Presence } from "~/src/shared/engine-messages.ts";
import { type HandClock, handClock } from "~/tests/hand-clock.ts";
import { notifications, type Notifications } from "./notifications.ts";

/** Each connection to the inbox takes the next of these; after the last it stays open and silent. */
let connections: ((request: WatchInboxRequest) => AsyncIterable<object>)[];
let calls: string[];
let clock: HandClock;
/** When each connection was tried. */
let triedAt: number[];
/** What the service does about a presence report before it answers. */
let whileReporting: () => Promise<void>;
let posted: FromEngine[];
let refusal: ConnectError | undefined;
/** The service acts on the next call, and its answer never arrives. */
let isAnswerLost: boolean;
let engine: Notifications;

const eventually = (check: () => void) => vi.waitFor(check);

const open = { state: NotificationState.UNREAD };

beforeEach(() => {
  connections = [];
  const heard: string[] = [];
  calls = heard;
  clock = handClock();
  triedAt = [];
  whileReporting = async () => {};
  posted = [];
  refusal = undefined;
  isAnswerLost = false;
  const note = (call: string) => () => {
    heard.push(call);
    if (refusal) throw refusal;
    return {};
  };
  const api = losing(({ service }) => {
    service(NotificationService, {
      registerDevice: note("register"),
      async *watchInbox(request, { signal }) {
        heard.push(`watch ${request.afterChange}`);
        triedAt.push(clock.now());
        const connection = connections.shift();
        if (connection) yield* connection(request);
        else await new Promise((resolve) => signal.addEventListener("abort", resolve));
      },
      async reportPresence({ state, sessionId }) {
        await whileReporting();
        return note(`presence ${state} ${sessionId}`)();
      },
      markRead: ({ ids, sessionId }) => note(`read ${sessionId}${ids.join()}`)(),
    });
    service(SessionService, {
      decideApproval: ({ approvalId, approve }) => note(`decide ${approvalId} ${approve}`)(),
      answerQuestion: ({ questionId, answer }) => note(`answer ${questionId} ${answer}`)(),
      sendMessage: ({ sessionId, text }) => note(`send ${sessionId} ${text}`)(),
    });
  });
  engine = notifications({
    api,
    deviceID: Promise.resolve("device"),
    app: { version: "1", build: "2", os: "26.6", locale: "en" },
    log: async () => {},
    report: (message) => posted.push(message),
    clock,
  });
});

afterEach(() => engine.changed(true));

test("retries ever more slowly, and quickly again after a word from the inbox", async () => {
  const broken = failing(Code.Unavailable);
  connections = [broken, broken, broken, broken, broken, broken, broken, saying({}), broken];
  engine.changed(false);
  await clock.play(100_000);
  expect(triedAt.map((at, index) => at - (triedAt[index - 1] ?? 0))).toEqual([
    0, 1000, 2000, 4000, 8000, 16_000, 30_000, 30_000, 1000, 2000,
  ]);
});

test("goes on where it stopped, and registers again when the service forgot the device", async () => {
  connections = [saying({ nextChange: 7n }), failing(Code.FailedPrecondition), saying({ nextChange: 8n })];
  engine.changed(false);
  await clock.play(10_000);
  expect(calls).toEqual(["register", "watch 0", "watch 7", "register", "watch 7", "watch 8"]);
  expect(posted).toMatchObject([{ all: true }, { all: false }]);
});

test("shows what is open, and takes away what was closed meanwhile", async () => {
  const closed = { id: "b", bannerKey: "slot-b", state: NotificationState.RESOLVED };
  connections = [
    saying({
      notifications: [{ id: "a", ...open }, closed],
      banners: [
        { id: "a", bannerKey: "slot-a", fields: { decide_in_chat: "true" }, ...open },
        { id: "b", bannerKey: "slot-b", ...open },
      ],
      counts: { needsYou: 3 },
    }),
  ];
  engine.changed(false);
  await eventually(() => expect(posted).toHaveLength(1));
  expect(posted).toMatchObject([
    {
      badge: 3,
      show: [{ id: "a", key: "slot-a", decideInChat: true }],
      remove: [{ id: "b", key: "slot-b" }],
    },
  ]);
});

test("without a session it clears everything and waits for the next sign-in", async () => {
  // A gateway that wants a login of its own says nothing about the session.
  connections = [failing(Code.Unauthenticated), failing(Code.Unauthenticated, { "x-request-id": "1" })];
  engine.changed(false);
  await clock.play(2000);
  await eventually(() => expect(posted).toHaveLength(1));
  expect(posted).toEqual([{ type: "notifications", badge: 0, show: [], remove: [], all: true }]);
  await clock.play(60_000);
  expect(triedAt).toHaveLength(2);
  engine.changed(false);
  await eventually(() => expect(calls.slice(3)).toEqual(["register", "watch 0"]));
});

test("marks a chat read once while the person looks at it, and again when they come back", async () => {
  engine.changed(false);
  await eventually(() => expect(calls).toEqual(["register", "watch 0"]));
  const looking: Presence = { state: "active", session: "chat", focused: true };
  for (const change of [{}, {}, { focused: false }, {}, { state: "idle" } as const]) {
    engine.presence({ ...looking, ...change });
  }
  await eventually(() => expect(calls.at(-1)).toBe("presence 4 chat"));
  expect(calls.slice(2)).toEqual([
    "presence 3 chat",
    "read chat",
    "presence 3 chat",
    "presence 3 chat",
    "presence 3 chat",
    "read chat",
    "presence 4 chat",
  ]);
});

test.each<[string, number, () => void]>([
  ["ends when the computer wakes", 0, () => engine.woke()],
  ["ends after half a minute", 30_000, () => {}],
])("a presence report without an answer %s, and the next one arrives", async (_, playedMs, happens) => {
  engine.changed(false);
  await clock.play(0);
  whileReporting = () => new Promise(() => {});
  engine.presence({ state: "locked", session: "", focused: false });
  await clock.play(0);
  whileReporting = async () => {};
  engine.presence({ state: "active", session: "chat", focused: true });
  await clock.play(0);
  expect(calls.at(-1)).toBe("watch 0");
  happens();
  await clock.play(playedMs);
  expect(calls).toContain("presence 3 chat");
  expect(calls).toContain("read chat");
});

test.each<[BannerAction, string[]]>([
  [{ banner: banner("approval"), verb: "allow" }, ["decide subject true"]],
  [{ banner: banner("budget_ask"), verb: "deny" }, ["decide subject false"]],
  [{ banner: banner("question"), verb: "reply", text: "Long" }, ["answer subject Long"]],
  [{ banner: banner("agent_reply"), verb: "reply", text: "Thanks" }, ["send chat Thanks", "read id"]],
])("carries out %o", async (action, expected) => {
  await engine.act(action, "deed");
  expect(calls).toEqual(expected);
  expect(posted).toEqual([]);
});

test.each([
  ["not_pending", { handled: true }],
  ["storage_full", { handled: false, reason: "No." }],
  ["other", { handled: false }],
])("tells of an action refused as %s", async (code, told) => {
  refusal = refused(code);
  const action = { banner: banner("approval"), verb: "deny" } as const;
  await engine.act(action, "deed");
  expect(posted).toEqual([{ type: "notification-failed", banner: action.banner, ...told }]);
});

test("says nothing of an action that worked though its answer got lost", async () => {
  isAnswerLost = true;
  const acted = engine.act({ banner: banner("approval"), verb: "allow" }, "deed");
  await clock.play(0);
  refusal = refused("not_pending");
  await clock.play(1000);
  await acted;
  expect(calls).toEqual(["decide subject true", "decide subject true"]);
  expect(posted).toEqual([]);
});

test("a reply is sent again while nothing answers, and then given back, but to nobody else", async () => {
  refusal = new ConnectError("No route.", Code.Unavailable);
  const action = { banner: { ...banner("agent_reply"), link: "zumo://chat" }, verb: "reply", text: "Thanks" };
  void engine.act(action as BannerAction, "reply");
  const settled = engine.settled();
  await clock.play(60_000);
  await settled;
  expect(calls).toEqual(Array(4).fill("send chat Thanks"));
  expect(posted).toEqual([
    { type: "unsent-reply", link: "zumo://chat", reply: "Thanks" },
    { type: "notification-failed", banner: action.banner, handled: false },
  ]);

  posted = [];
  const left = engine.act(action as BannerAction, "reply");
  await clock.play(0);
  engine.changed(true);
  await clock.play(60_000);
  await left;
  expect(calls).toHaveLength(5);
  expect(posted).toMatchObject([{ type: "notifications", all: true }]);
});

function losing(routes: Parameters<typeof createRouterTransport>[0]): Transport {
  const service = createRouterTransport(routes);
  return {
    stream: service.stream.bind(service),
    async unary(...call) {
      const answer = await service.unary(...call);
      if (!isAnswerLost) return answer;
      isAnswerLost = false;
      throw new ConnectError("the operation timed out", Code.DeadlineExceeded);
    },
  };
}

function refused(code: string): ConnectError {
  return new ConnectError("No.", Code.FailedPrecondition, { "x-request-id": "1", "x-zumo-error-code": code });
}

function saying(message: object) {
  return async function* () {
    yield message;
  };
}

function failing(code: Code, headers?: HeadersInit) {
  return (): never => {
    throw new ConnectError("No.", code, headers);
  };
}

function banner(kind: string): Banner {
  return {
    id: "id",
    key: "key",
    group: "",
    kind,
    title: "",
    body: "",
    link: "",
    session: "chat",
    workspace: "",
    subject: "subject",
    decideInChat: false,
  };
}
