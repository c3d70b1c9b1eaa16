/*
 * Calls every method of `services` with an empty message and no session, and compares those not
 * refused as unauthenticated with a fixed list.
 */
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { services } from "~/packages/engine/services.ts";
import { clientOf, failureOf } from "./testing/client.ts";
import { testCloud } from "./testing/cloud.ts";

const running = testCloud();

/** What signs people in, and what comes from visitors. */
const open = [
  "Track",
  "RequestCode",
  "VerifyCode",
  "GetSession",
  "SignOut",
  "StartBrowserSignIn",
  "FinishBrowserSignIn",
  "SignInWithApple",
  "SubmitInquiry",
  "SetInviteHeardFrom",
  "LookUpInvitation",
];

test("nothing else is answered without a session", async () => {
  const calls = services.flatMap((service) => {
    const client = clientOf(service, running.origin) as Readonly<Record<string, (input: object) => unknown>>;
    return service.methods.map(async ({ name, localName, methodKind }) => {
      const answer = client[localName]!({});
      // A stream reports its refusal only when it is read, so its first item is asked for.
      const first =
        methodKind === "unary"
          ? (answer as Promise<unknown>)
          : (answer as AsyncIterable<unknown>)[Symbol.asyncIterator]().next();
      return { name, code: (await failureOf(first)).code };
    });
  });
  // `Promise.all` keeps the order of the calls, not of the answers, so `open` has to follow the
  // order of the services and their methods.
  const answers = await Promise.all(calls);
  expect(answers.filter(({ code }) => code !== Code.Unauthenticated).map(({ name }) => name)).toEqual(open);
});
