import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Code, createClient, type Interceptor } from "@connectrpc/connect";
import { expect, onTestFinished, test } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { handClock } from "~/tests/hand-clock.ts";
import { apiTransport } from "./transport.ts";

test("a call is given up after 30 s without an answer, however long people took before and after", async () => {
  const clock = handClock();
  let answersAfterMs = 29_999;
  const server = createServer((_, response) => {
    clock.pass(answersAfterMs);
    if (answersAfterMs < 30_000) response.setHeader("content-type", "application/json").end("{}");
  }).listen(0, "127.0.0.1");
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  await once(server, "listening");
  const askPerson: Interceptor = (next) => async (request) => {
    clock.pass(60_000);
    const answer = await next(request);
    clock.pass(60_000);
    expect(request.signal.aborted).toBe(false);
    return answer;
  };
  const baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const auth = createClient(AuthService, apiTransport({ baseUrl, interceptors: [askPerson] }, clock));
  await auth.getSession({});
  answersAfterMs = 30_000;
  await expect(auth.getSession({})).rejects.toMatchObject({
    code: Code.DeadlineExceeded,
    rawMessage: "the operation timed out",
  });
});
