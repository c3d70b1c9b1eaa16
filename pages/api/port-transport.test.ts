/*
 * Drives the port transport from both ends of a MessageChannel. Most tests use startEngine, whose
 * far end records what the page posts and answers only when told, so that they can choose the
 * order of port, calls, answers, cancels and closing. A call made before connect waits for its
 * port. The test of every message kind puts the real page server behind the port instead, to show
 * that both sides agree on the format.
 */
import { Code, ConnectError, createClient, createRouterTransport } from "@connectrpc/connect";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import type { EngineAnswer, PageMessage } from "~/packages/agreed/port-messages.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { ImageTarget, OnboardingStepKind, UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { serve } from "~/packages/engine/page-server.ts";
import { enginePortTransport } from "./port-transport.ts";

test("calls made at once share one port and get their own answers, in any order", async () => {
  const { auth, connect, answer, receives } = startEngine();
  const first = auth.requestCode({ email: "ada@example.com" });
  const second = auth.requestCode({ email: "bob@example.com" });
  await connect();
  const procedure = "/zumo.auth.v1.AuthService/RequestCode";
  // The list has to match in length too, so this also shows that there was one hello, and thus one
  // port, for both calls.
  await receives([
    { type: "hello", version: 1 },
    { type: "call", id: 1, procedure, input: { email: "ada@example.com" } },
    { type: "call", id: 2, procedure, input: { email: "bob@example.com" } },
  ]);
  // The answers come in reverse, so only the id can lead each one to its call.
  answer({ type: "result", id: 2, output: { challenge: "for bob" } });
  answer({ type: "result", id: 1, output: { challenge: "for ada" } });
  expect([(await first).challenge, (await second).challenge]).toEqual(["for ada", "for bob"]);
});

describe("a cancelled call", () => {
  test("is never sent when it was cancelled before the port came", async () => {
    const { auth, connect, answer, receives } = startEngine();
    const cancel = new AbortController();
    const cancelled = failure(auth.requestCode({}, { signal: cancel.signal }));
    const other = auth.signOut({});
    // No port has been handed over yet, so the call has its id but nothing was posted.
    cancel.abort();
    await connect();
    expect((await cancelled).code).toBe(Code.Canceled);
    await receives([{ type: "hello" }, { type: "call", procedure: "/zumo.auth.v1.AuthService/SignOut" }]);
    // The cancelled call used up id 1, though the engine never heard of it.
    answer({ type: "result", id: 2, output: {} });
    await other;
  });

  test("is called off in the engine, and its late answer changes nothing", async () => {
    const { auth, connect, answer, receives } = startEngine();
    const cancel = new AbortController();
    const cancelled = failure(auth.signOut({}, { signal: cancel.signal }));
    await connect();
    await receives([{ type: "hello" }, { type: "call", id: 1 }]);
    cancel.abort();
    expect((await cancelled).code).toBe(Code.Canceled);
    // The engine knows this call, so it has to be told to stop, unlike one that was cancelled
    // before the port came.
    await receives([{ type: "hello" }, { type: "call", id: 1 }, { type: "cancel", id: 1 }]);
    // Id 1 is no longer pending, so the page drops this answer.
    answer({ type: "result", id: 1, output: {} });
    const next = auth.requestCode({});
    // This can be posted at once, because the page has noted id 2 as pending before requestCode
    // returns.
    answer({ type: "result", id: 2, output: { challenge: "still here" } });
    expect((await next).challenge).toBe("still here");
  });
});

test("when the engine stops, its calls fail as a lost connection and the next call gets a new port", async () => {
  const { auth, connect, stop, answer, receives } = startEngine();
  const cut = failure(auth.getSession({}));
  await connect();
  await receives([{ type: "hello" }, { type: "call", id: 1 }]);
  // Closing the far end fires the close event on the page's port, which fails whatever is still
  // pending.
  stop();
  const error = await cut;
  expect(error).toMatchObject({ code: Code.Unavailable, rawMessage: "Zumo’s engine stopped" });
  // Only a name and a message describe the cause inside the transport, so this checks that a real
  // TypeError is built from them.
  expect(error.cause).toBeInstanceOf(TypeError);

  const next = auth.getSession({});
  await connect();
  // The new port begins with its own hello, while the ids run on from 1 to 2.
  await receives([{ type: "hello" }, { type: "call", id: 1 }, { type: "hello" }, { type: "call", id: 2 }]);
  answer({ type: "result", id: 2, output: { activeWorkspaceId: "studio" } });
  expect((await next).activeWorkspaceId).toBe("studio");
});

test("a stream gives its messages and then the service's own error", async () => {
  const { inbox, connect, answer, receives } = startEngine();
  const heard: bigint[] = [];
  const reading = failure(
    (async () => {
      for await (const { nextChange } of inbox.watchInbox({})) heard.push(nextChange);
    })(),
  );
  await connect();
  await receives([{ type: "hello" }, { type: "call", id: 1 }]);
  // 2 to the power of 60 is beyond what a number holds exactly, so it arrives intact only if it
  // stays a bigint.
  answer({ type: "item", id: 1, output: { nextChange: 2n ** 60n } });
  // Headers can't be cloned into a message, so they travel as pairs.
  const metadata = [["retry-after", "3"]] as const;
  answer({ type: "error", id: 1, error: { code: Code.Unavailable, message: "Soon.", metadata } });
  const error = await reading;
  expect(heard).toEqual([2n ** 60n]);
  expect(error).toMatchObject({ code: Code.Unavailable, rawMessage: "Soon." });
  expect(error.metadata.get("retry-after")).toBe("3");
});

test("the engine understands the page: messages of every kind survive both ways", async () => {
  const { port1, port2 } = new MessageChannel();
  onTestFinished(() => port1.close());
  const api = createRouterTransport(({ service }) => {
    service(UserService, {
      uploadImage: ({ data, target }) => {
        // Bytes or an enum that changed on the way turn into an error, which fails the upload
        // below.
        if (data.length !== 3 || target !== ImageTarget.ORGANIZATION)
          throw new ConnectError("mangled", Code.DataLoss);
        return {};
      },
      async *interviewTurn({ controls, answer }) {
        // Joining the controls shows the enum numbers as they arrived: INVITE and PLAN give "5,6".
        yield { event: { case: "text", value: `${answer} ${controls.join()}` } };
        yield { event: { case: "notebook", value: { lines: [{ step: "team", value: "Ada" }] } } };
      },
    });
  });
  serve(port2, api, [UserService]);
  const user = createClient(
    UserService,
    enginePortTransport(() => Promise.resolve(port1)),
  );

  await user.uploadImage({ target: ImageTarget.ORGANIZATION, data: Uint8Array.of(1, 2, 3) });
  const events = [];
  for await (const { event } of user.interviewTurn({
    answer: "Hi",
    controls: [OnboardingStepKind.INVITE, OnboardingStepKind.PLAN],
  }))
    events.push(event);
  expect(events).toMatchObject([
    { case: "text", value: "Hi 5,6" },
    { case: "notebook", value: { lines: [{ step: "team", value: "Ada" }] } },
  ]);
  // The router has no handler for this method, so its own error code has to make it back through
  // the port.
  await expect(user.listLooks({})).rejects.toMatchObject({ code: Code.Unimplemented });
  // This one is refused in the page, before anything is posted.
  await expect(user.listLooks({}, { headers: { "x-own": "1" } })).rejects.toMatchObject({
    rawMessage: "The engine sets the API's headers itself",
  });
});

/** An engine that says only what the test has it say. */
function startEngine() {
  const received: PageMessage[] = [];
  const ports: MessagePort[] = [];
  // One entry for each port the page has asked for. connect retries until there is one, as popping
  // from an empty list gives nothing to call.
  const requests: (() => void)[] = [];
  const transport = enginePortTransport(async () => {
    await new Promise<void>((resolve) => requests.push(resolve));
    const { port1, port2 } = new MessageChannel();
    port2.addEventListener("message", ({ data }: MessageEvent<PageMessage>) => received.push(data));
    // Listeners added with addEventListener get no messages until the port is started.
    port2.start();
    ports.push(port2);
    onTestFinished(() => port2.close());
    return port1;
  });
  return {
    auth: createClient(AuthService, transport),
    inbox: createClient(NotificationService, transport),
    /** Lets the port arrive that the page asked for. */
    connect: () => vi.waitFor(() => requests.pop()!()),
    receives: (messages: readonly object[]) => vi.waitFor(() => expect(received).toMatchObject(messages)),
    // The newest port is the one in use, so after a stop and a new connect the answers go to the
    // right place.
    answer: (answer: EngineAnswer) => ports.at(-1)!.postMessage(answer),
    stop: () => ports.at(-1)!.close(),
  };
}

/**
 * The handlers are attached at once, so a call that fails while the test is still doing other
 * things doesn't count as an unhandled rejection.
 */
function failure(call: Promise<unknown>): Promise<ConnectError> {
  return call.then(
    () => expect.unreachable("the call should fail"),
    (error: unknown) => error as ConnectError,
  );
}
