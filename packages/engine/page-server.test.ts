import { Code, ConnectError, createRouterTransport, type ServiceImpl } from "@connectrpc/connect";
import { afterEach, expect, test, vi } from "vitest";
import type { EngineAnswer, PageMessage } from "~/packages/agreed/port-messages.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { serve } from "./page-server.ts";

const getSession = "/zumo.auth.v1.AuthService/GetSession";
const watchInbox = "/zumo.notification.v1.NotificationService/WatchInbox";
const hello: PageMessage = { type: "hello", version: 1 };
const opened: MessagePort[] = [];

afterEach(() => {
  for (const port of opened.splice(0)) port.close();
});

test("answers calls with the message, or with all that an error says", async () => {
  const page = openPage({
    getSession: () => ({ user: { id: "ada" } }),
    signOut: () => {
      throw new ConnectError("Try again.", Code.Unavailable, { "retry-after": "3" });
    },
  });
  page.say(hello, call(1, getSession), call(2, "/zumo.auth.v1.AuthService/SignOut"));
  page.say(call(3, "/zumo.auth.v1.AuthService/Nothing"), call(4, watchInbox));
  await vi.waitFor(() => expect(page.heard).toHaveLength(5));

  expect(page.answers(1)).toMatchObject([
    {
      type: "result",
      output: { $typeName: "zumo.auth.v1.GetSessionResponse", user: { id: "ada" } },
    },
  ]);
  expect(page.answers(2)).toMatchObject([
    { type: "error", error: { code: Code.Unavailable, message: "Try again." } },
  ]);
  expect(page.answers(2)[0]).toHaveProperty("error.metadata", expect.arrayContaining([["retry-after", "3"]]));
  expect(page.answers(3)).toMatchObject([
    {
      error: {
        code: Code.Unimplemented,
        message: "The engine does not serve /zumo.auth.v1.AuthService/Nothing",
      },
    },
  ]);
  expect(page.answers(4)).toMatchObject([{ type: "item", output: { nextChange: 1n } }, { type: "end" }]);
});

test("serves only pages of its own version, and ignores what is no message", async () => {
  const page = openPage({ getSession: () => ({}) });
  page.say(null, "call", { type: "call", id: "1", procedure: getSession, input: {} });
  page.say({ type: "call", id: 1, procedure: getSession, input: null }, { type: "hello", version: "1" });
  page.say(
    call(2, getSession),
    hello,
    call(3, getSession),
    { type: "hello", version: 2 },
    call(4, getSession),
  );
  await vi.waitFor(() => expect(page.heard).toHaveLength(3));

  const refusal = {
    code: Code.FailedPrecondition,
    message: "This page and Zumo's engine are from different versions. Reload to continue.",
  };
  expect(page.answers(2)).toMatchObject([{ error: refusal }]);
  expect(page.answers(3)).toMatchObject([{ type: "result" }]);
  expect(page.answers(4)).toMatchObject([{ error: refusal }]);
});

test("a reconnect fails the open streams at once and leaves other calls alone", async () => {
  const answer = new AbortController();
  const page = openPage({ getSession: () => aborted(answer.signal).then(() => ({})) }, endless);
  page.say(hello, call(1, watchInbox), call(2, watchInbox), call(3, getSession));
  await vi.waitFor(() => expect(page.heard).toHaveLength(2));
  page.say({ type: "reconnect" });
  await vi.waitFor(() => expect(page.heard).toHaveLength(4));
  answer.abort();
  await vi.waitFor(() => expect(page.answers(3)).toMatchObject([{ type: "result" }]));

  const error = {
    code: Code.Unavailable,
    message: "Zumo reconnects its streams",
    metadata: [],
    cause: { name: "TypeError", message: "Zumo reconnects its streams" },
  };
  expect(page.answers(1).slice(1)).toEqual([{ type: "error", id: 1, error }]);
  expect(page.answers(2).slice(1)).toEqual([{ type: "error", id: 2, error }]);
});

test("a cancelled call and a closed port end the call behind them, without a word", async () => {
  const ended: string[] = [];
  const page = openPage(
    {},
    {
      watchInbox: async function* ({ deviceId }, { signal }) {
        yield {};
        await aborted(signal);
        ended.push(deviceId);
      },
    },
  );
  page.say(
    hello,
    call(1, watchInbox, { deviceId: "cancelled" }),
    call(2, watchInbox, { deviceId: "closed" }),
  );
  await vi.waitFor(() => expect(page.heard).toHaveLength(2));
  page.say({ type: "cancel", id: 1 });
  await vi.waitFor(() => expect(ended).toEqual(["cancelled"]));
  page.close();
  await vi.waitFor(() => expect(ended).toEqual(["cancelled", "closed"]));
  expect(page.heard).toHaveLength(2);
});

test("what was pressed finishes without its page, and what is only read ends there", async () => {
  const ended: string[] = [];
  const answer = new AbortController();
  const until =
    (name: string) =>
    async (_: object, { signal }: { readonly signal: AbortSignal }) => {
      await Promise.race([aborted(answer.signal), aborted(signal)]);
      ended.push(signal.aborted ? `${name} was cut off` : name);
      return {};
    };
  const page = openPage({ getSession: until("reading"), signOut: until("signing out") });
  page.say(hello, call(1, getSession), call(2, "/zumo.auth.v1.AuthService/SignOut"));
  page.close();
  await vi.waitFor(() => expect(ended).toEqual(["reading was cut off"]));
  answer.abort();
  await vi.waitFor(() => expect(ended).toEqual(["reading was cut off", "signing out"]));
});

const endless: Partial<ServiceImpl<typeof NotificationService>> = {
  watchInbox: async function* (_, { signal }) {
    yield {};
    await aborted(signal);
  },
};

/** A page's end of a served port, with all that it heard. */
function openPage(
  auth: Partial<ServiceImpl<typeof AuthService>>,
  inbox: Partial<ServiceImpl<typeof NotificationService>> = {
    watchInbox: async function* () {
      yield { nextChange: 1n };
    },
  },
) {
  const { port1: port, port2: engine } = new MessageChannel();
  opened.push(port, engine);
  const transport = createRouterTransport(({ service }) => {
    service(AuthService, auth);
    service(NotificationService, inbox);
  });
  serve(engine, transport, [AuthService, NotificationService]);
  const heard: EngineAnswer[] = [];
  port.addEventListener("message", ({ data }) => heard.push(data as EngineAnswer));
  port.start();
  return {
    heard,
    answers: (id: number) => heard.filter((answer) => answer.id === id),
    say: (...messages: readonly unknown[]) => {
      for (const message of messages) port.postMessage(message);
    },
    close: () => port.close(),
  };
}

function call(id: number, procedure: string, input: object = {}): PageMessage {
  return { type: "call", id, procedure, input };
}

function aborted(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => signal.addEventListener("abort", () => resolve(), { once: true }));
}
