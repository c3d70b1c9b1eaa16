import { Code, ConnectError, createClient, createRouterTransport } from "@connectrpc/connect";
import { onlineManager } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import { markRepeated } from "~/packages/agreed/repeated.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { watchSignIns } from "~/pages/platform/media.ts";
import { isAlreadyExists } from "./errors.ts";
import type { PageTransport } from "./port-transport.ts";
import { doOnce, repeatIdempotent, repeatWhenLost, underOneId } from "./repeat.ts";
import { wait } from "./wait.ts";

afterEach(() => void vi.useRealTimers());

const lost = new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError("Failed to fetch"));
const silent = new ConnectError("", Code.DeadlineExceeded);
const exists = new ConnectError("They are invited already.", Code.AlreadyExists, { "x-request-id": "1" });

test("what was done though its answer got lost counts as done, now and when the person asks again", async () => {
  const answers = [lost, exists, silent, exists, exists];
  const invite = () => doOnce("invite Ines", () => Promise.reject(answers.shift()!), isAlreadyExists);
  await expect(invite()).resolves.toBeUndefined();
  await expect(invite()).rejects.toBe(silent);
  await expect(invite()).resolves.toBeUndefined();
  // Nobody has asked for this one yet.
  await expect(invite()).rejects.toBe(exists);
});

test("what the engine has sent again by itself isn't sent once more, and counts when it was done the first time", async () => {
  const repeated = (error: ConnectError) => {
    const copy = new ConnectError(error.rawMessage, error.code, error.metadata, undefined, error.cause);
    markRepeated(copy);
    return copy;
  };
  const invite = vi.fn<() => Promise<void>>();
  invite.mockRejectedValueOnce(repeated(lost)).mockRejectedValueOnce(repeated(exists));
  await expect(repeatWhenLost(invite)).rejects.toThrow(lost.message);
  await expect(doOnce("invite Mara", invite, isAlreadyExists)).resolves.toBeUndefined();
});

test("what one person has asked for isn't sent again in the name of the next", async () => {
  const port = new EventTarget();
  watchSignIns(port as MessagePort);
  const output = { $typeName: "zumo.auth.v1.VerifyCodeResponse" };
  const allow = vi.fn<() => Promise<void>>(() => {
    port.dispatchEvent(new MessageEvent("message", { data: { type: "result", output } }));
    return Promise.reject(lost);
  });
  await expect(repeatWhenLost(allow)).rejects.toBe(lost);
  expect(allow).toHaveBeenCalledOnce();
});

test("what was asked without a network never reached the service", async () => {
  const answers = [lost, exists];
  const invite = () => doOnce("invite Jonas", () => Promise.reject(answers.shift()!), isAlreadyExists);
  onlineManager.setOnline(false);
  await expect(invite()).rejects.toBe(lost);
  onlineManager.setOnline(true);
  await expect(invite()).rejects.toBe(exists);
});

test("a message that is sent again after a loss is the same one, and a new one after it has arrived", async () => {
  const ids: string[] = [];
  const answers = [lost, undefined, exists, undefined];
  const send = () =>
    underOneId("Two of the blue ones", (requestId) => {
      ids.push(requestId);
      const failure = answers.shift();
      return failure ? Promise.reject(failure) : Promise.resolve();
    });
  await expect(send()).rejects.toBe(lost);
  await send();
  await expect(send()).rejects.toBe(exists);
  await send();
  expect(ids[1]).toBe(ids[0]);
  expect(new Set(ids).size).toBe(3);
});

test("only what the service applies once, however often it comes, is sent again by itself", async () => {
  const sent: string[] = [];
  const service = createRouterTransport((router) =>
    router.service(OrganizationService, { updateProfile: () => ({}), inviteMember: () => ({}) }),
  );
  const line: PageTransport = {
    ...service,
    start() {},
    unary(method, ...call) {
      sent.push(method.name);
      return sent.length % 2 ? Promise.reject(lost) : service.unary(method, ...call);
    },
  };
  const organizations = createClient(OrganizationService, repeatIdempotent(line));
  await organizations.updateProfile({ name: "Maya" });
  await expect(organizations.inviteMember({ email: "noor@example.com" })).rejects.toBe(lost);
  expect(sent).toEqual(["UpdateProfile", "UpdateProfile", "InviteMember"]);
});

test.each([
  ["goes on, however often it breaks, while something gets through", true, "done"],
  ["ends when nothing gets through for too long", false, lost],
])("a long transfer %s", async (_, isReaching, end) => {
  vi.useFakeTimers();
  let reachedAt = 0;
  let breaks = 0;
  const transfer = async (): Promise<string> => {
    await wait(8000);
    if (isReaching) reachedAt = performance.now();
    if (breaks++ === 5) return "done";
    throw lost;
  };
  const transferred = repeatWhenLost(transfer, { patienceMs: 10_000, reachedAt: () => reachedAt });
  const ended = transferred.catch((error: unknown) => error);
  await vi.runAllTimersAsync();
  expect(await ended).toBe(end);
});
