import { Code, ConnectError, createClient, createRouterTransport } from "@connectrpc/connect";
import { beforeEach, expect, test } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { type HandClock, handClock } from "~/tests/hand-clock.ts";
import { holding } from "./retry-hold.ts";

/** What the API answers, call by call: nothing special, or this error. */
let answers: (ConnectError | Promise<void> | undefined)[];
let sent: number;
let clock: HandClock;
let call: (signal?: AbortSignal) => Promise<unknown>;
let watch: () => Promise<unknown>;

beforeEach(() => {
  answers = [];
  sent = 0;
  clock = handClock();
  const reply = async () => {
    sent += 1;
    const answer = answers.shift();
    if (answer instanceof ConnectError) throw answer;
    await answer;
    return {};
  };
  const transport = createRouterTransport(({ service }) => {
    service(AuthService, { getSession: reply });
    service(NotificationService, {
      watchInbox: async function* () {
        yield {};
        await reply();
      },
    });
  });
  const held = holding(transport, clock);
  const auth = createClient(AuthService, held);
  const inbox = createClient(NotificationService, held);
  call = (signal) => outcome(auth.getSession({}, { signal }));
  watch = () => outcome(readAll(inbox.watchInbox({})));
});

test("an answer to try again later holds every call for that long", async () => {
  answers = [refusal({ "retry-after": "30" })];
  expect(await call()).toMatchObject({ code: Code.Unavailable });
  clock.pass(10_200);
  expect(await call()).toMatchObject({ code: Code.Unavailable, rawMessage: "Come back later." });
  expect(waitOf(await call())).toBe("20");
  expect(sent).toBe(1);
  clock.pass(19_800);
  expect(await call()).toBe("answered");
  expect(await call()).toBe("answered");
});

test.each([
  ["0", 1000],
  ["9999", 600_000],
])("retry-after %o holds other calls for %i ms", async (seconds, heldMs) => {
  answers = [refusal({ "retry-after": seconds })];
  await call();
  clock.pass(heldMs - 1);
  expect(await call()).toMatchObject({ code: Code.Unavailable });
  clock.pass(1);
  expect(await call()).toBe("answered");
});

test.each<Record<string, string>>([
  { "retry-after": "soon" },
  { "retry-after": "" },
  { "retry-after": "30", "x-zumo-error-code": "busy" },
])("%o holds no other call", async (headers) => {
  answers = [refusal(headers)];
  await call();
  expect(await call()).toBe("answered");
});

test("after a hold one call goes first; the others wait for its answer", async () => {
  const { pending, answer } = heldAnswer();
  answers = [refusal({ "retry-after": "1" }), pending];
  await call();
  clock.pass(1000);
  const first = call();
  const second = call();
  const givenUp = new AbortController();
  const third = call(givenUp.signal);
  await settled();
  givenUp.abort();
  expect(await third).toMatchObject({ code: Code.Canceled });
  expect(sent).toBe(2);
  answer();
  expect(await Promise.all([first, second])).toEqual(["answered", "answered"]);
  expect(sent).toBe(3);
});

test("a first call without an answer holds the others for 2 s at most", async () => {
  answers = [refusal({ "retry-after": "1" }), new Promise(() => {})];
  await call();
  clock.pass(1000);
  void call();
  const second = call();
  await settled();
  clock.pass(2000);
  expect(await second).toBe("answered");
});

test("an answer to an earlier call does not lift a newer hold", async () => {
  const { pending, answer } = heldAnswer();
  answers = [pending, refusal({ "retry-after": "30" })];
  const early = call();
  await settled();
  await call();
  answer();
  expect(await early).toBe("answered");
  expect(await call()).toMatchObject({ code: Code.Unavailable });
  expect(sent).toBe(2);
});

test("during maintenance a failure from in front of the API is told as the maintenance", async () => {
  const maintenance = { "retry-after": "5", "x-zumo-error-code": "maintenance" };
  const gateway = new ConnectError("bad gateway", Code.Unavailable);
  answers = [refusal(maintenance), gateway];
  await call();
  clock.pass(5000);
  const told = await call();
  expect(told).toMatchObject({ rawMessage: "Come back later." });
  expect(waitOf(told)).toBe("5");
  clock.pass(5000);
  expect(await call()).toBe("answered");
  answers = [gateway];
  expect(await call()).toMatchObject({ rawMessage: "bad gateway" });
});

test("a stream that fails after its first message still sets the hold", async () => {
  answers = [refusal({ "retry-after": "30" })];
  expect(await watch()).toMatchObject({ code: Code.Unavailable });
  expect(await call()).toMatchObject({ code: Code.Unavailable });
  expect(sent).toBe(1);
});

function refusal(headers: Record<string, string>): ConnectError {
  return new ConnectError("Come back later.", Code.Unavailable, headers);
}

function waitOf(error: unknown): string | null {
  return error instanceof ConnectError ? error.metadata.get("retry-after") : null;
}

async function outcome(answer: Promise<unknown>): Promise<unknown> {
  return answer.then(
    () => "answered",
    (error: unknown) => error,
  );
}

async function readAll(messages: AsyncIterable<unknown>): Promise<void> {
  for await (const _ of messages);
}

function heldAnswer() {
  const gate = new AbortController();
  const pending = new Promise<void>((resolve) => {
    gate.signal.addEventListener("abort", () => resolve());
  });
  return { pending, answer: () => gate.abort() };
}

/** Lets everything that is under way come to rest. */
function settled(): Promise<void> {
  return new Promise((resolve) => {
    setTimeout(resolve, 10);
  });
}
