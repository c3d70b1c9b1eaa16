/*
 * Runs sign-in, sessions, fault switches and media tokens against one running cloud over HTTP. The
 * tests share that cloud, its state and its clock, which running.pass moves forward without real
 * waiting, so what one test leaves behind is there for the next. Clients are made afresh for each
 * call through authClient, with a token to act as a signed-in person and without one to act as a
 * stranger. Refusals are read through failureOf, which turns a failed call into a value to
 * compare.
 */
import { createHash, randomBytes } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { AuthService, SignInProvider } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { clientOf, failureOf, lastCode, signIn } from "./testing/client.ts";
import { testCloud } from "./testing/cloud.ts";

const running = testCloud();

function authClient(token?: string) {
  return clientOf(AuthService, running.origin, token);
}

/**
 * Takes unknown rather than a typed shape, so that a test can also send faults the service has to
 * reject.
 */
function putFaults(faults: unknown): Promise<Response> {
  return fetch(`${running.origin}/dev/faults`, { method: "PUT", body: JSON.stringify(faults) });
}

test("a code signs in once, only for its own address and challenge, and not for long", async () => {
  const email = "maya@tidewater.example";
  const { challenge } = await authClient().requestCode({ email });
  const code = await lastCode(running.origin);
  // Picks a code that is sure to differ from the real one, even if that happens to be 000000.
  const wrong = code === "000000" ? "000001" : "000000";
  // A second code for the same address has to wait; the next test shows that asking again at once
  // is refused.
  running.pass(60_000);
  const other = await authClient().requestCode({ email });
  const refused = [
    { email, code: wrong, challenge },
    { email, code, challenge: other.challenge },
    { email: "jonas@tidewater.example", code, challenge },
    { email, code, challenge: "made up" },
  ];
  // Each attempt has one thing wrong: the code, the challenge's owner, the address, or the
  // challenge itself. None of them may use up the code, as the sign-in that follows still needs
  // it.
  for (const attempt of refused)
    expect((await failureOf(authClient().verifyCode(attempt))).code).toBe(Code.InvalidArgument);

  // Spaces and capitals in the address make no difference. The same code is then tried again and
  // has to fail.
  const { sessionToken } = await authClient().verifyCode({
    email: " Maya@Tidewater.example",
    code,
    challenge,
  });
  expect((await authClient(sessionToken).getSession({})).user?.name).toBe("Maya Okafor");
  expect((await failureOf(authClient().verifyCode({ email, code, challenge }))).code).toBe(
    Code.InvalidArgument,
  );

  // The last code is the one that came with the second challenge. It was never used, so only the
  // ten minutes that pass can make it fail.
  const late = await lastCode(running.origin);
  running.pass(10 * 60_000);
  const expired = await failureOf(authClient().verifyCode({ email, code: late, challenge: other.challenge }));
  expect(expired.rawMessage).toBe("This code no longer works. Request a new code.");
});

test("too many tries and too many codes ask to wait", async () => {
  const email = "jonas@tidewater.example";
  const { challenge } = await authClient().requestCode({ email });
  const code = await lastCode(running.origin);
  const wrong = code === "000000" ? "000001" : "000000";
  // Five wrong tries use up the allowance, so even the right code is then refused, with 600
  // seconds to wait.
  for (let tries = 0; tries < 5; tries += 1)
    await failureOf(authClient().verifyCode({ email, code: wrong, challenge }));
  const locked = await failureOf(authClient().verifyCode({ email, code, challenge }));
  expect([locked.code, locked.metadata.get("retry-after")]).toEqual([Code.ResourceExhausted, "600"]);

  // The clock hasn't moved since the first code was requested, so the full 30 seconds are still to
  // wait.
  const soon = await failureOf(authClient().requestCode({ email }));
  expect([soon.code, soon.metadata.get("retry-after")]).toEqual([Code.ResourceExhausted, "30"]);
});

test("signing out ends that session alone, and a restart keeps the others", async () => {
  // The two sign-ins run one after the other, since each await ends before the next element
  // starts.
  const [first, second] = [
    await signIn(running.origin),
    await signIn(running.origin, "priya@tidewater.example"),
  ];
  await authClient(first).signOut({});
  await running.restart();
  // A session that was signed out answers without a user instead of failing.
  expect((await authClient(first).getSession({})).user).toBeUndefined();
  expect((await authClient(second).getSession({})).user?.email).toBe("priya@tidewater.example");
  // The second session outlives the restart, yet its token mustn't appear in the state file as
  // plain text.
  expect(readFileSync(join(running.cloud.folder, "state.json"), "utf8")).not.toContain(second);
});

test("a browser sign-in needs the verifier it was started with, once", async () => {
  const verifier = randomBytes(32).toString("base64url");
  // Goes through the whole browser sign-in. The challenge is always made from the outer verifier,
  // while codeVerifier is what gets presented at the end, so the two can be made to differ. The
  // answer is returned unawaited inside an object, which lets the caller expect either a success
  // or a failure.
  const finish = async (codeVerifier: string) => {
    const { url } = await authClient().startBrowserSignIn({
      provider: SignInProvider.GOOGLE,
      redirectUri: "http://127.0.0.1:5000/abc/google",
      state: "the state",
      codeChallenge: createHash("sha256").update(verifier).digest("base64url"),
    });
    // With redirect set to manual, fetch doesn't follow to the local address, where nothing has to
    // listen, and the code can be read from the location header.
    const chosen = await fetch(url, {
      method: "POST",
      body: new URLSearchParams({ email: "maya@tidewater.example" }),
      redirect: "manual",
    });
    const back = new URL(chosen.headers.get("location")!);
    expect(back.searchParams.get("state")).toBe("the state");
    const code = back.searchParams.get("code")!;
    return { code, answer: authClient().finishBrowserSignIn({ code, codeVerifier }) };
  };
  const { code, answer } = await finish(verifier);
  expect((await authClient((await answer).sessionToken).getSession({})).user?.name).toBe("Maya Okafor");
  // The verifier is right this time too, so the refusal comes from the code having been used.
  const again = await failureOf(authClient().finishBrowserSignIn({ code, codeVerifier: verifier }));
  expect(again.code).toBe(Code.PermissionDenied);
  expect((await failureOf((await finish("another verifier")).answer)).code).toBe(Code.PermissionDenied);
});

test("faults can be switched on for a method and off again", async () => {
  await putFaults({
    "AuthService/GetSession": {
      code: "unavailable",
      message: "Zumo is down for maintenance.",
      headers: { "retry-after": "30", "x-zumo-error-code": "maintenance" },
    },
    "AuthService/SignOut": { cut: true },
  });
  const refused = await failureOf(authClient().getSession({}));
  expect([refused.code, refused.rawMessage]).toEqual([Code.Unavailable, "Zumo is down for maintenance."]);
  expect(refused.metadata.get("retry-after")).toBe("30");
  expect(refused.metadata.get("x-request-id")).toMatch(/^[\w-]{36}$/);
  expect((await failureOf(authClient().signOut({}))).rawMessage).not.toBe("no failure");
  // A method has to be named with its service, so the bare GetSession is turned down.
  expect((await putFaults({ GetSession: {} })).status).toBe(400);
  await putFaults({ "Bytes/Get": { delayMs: 200 } });
  // Measured in real time, which running.pass doesn't touch. The bound is 190 instead of 200 to
  // leave room for timers that fire a little early.
  const asked = performance.now();
  await fetch(`${running.origin}/bytes/any`);
  expect(performance.now() - asked).toBeGreaterThan(190);
  await putFaults({ "*": { held: true } });
  // Not awaited yet, because a held call answers only once the faults are cleared. That it then
  // succeeds also shows that the earlier "unavailable" fault is gone.
  const heldCall = authClient().getSession({});
  await putFaults({});
  expect((await heldCall).user).toBeUndefined();
});

test("pictures are shown to holders of a media token, looks in any colour included", async () => {
  const { mediaToken } = await authClient(await signIn(running.origin)).getSession({});
  const media = (token: string, path: string) => fetch(`${running.origin}/api/media/${token}/${path}`);
  const look = await media(mediaToken, "looks/8560c9.png");
  expect([look.status, look.headers.get("content-type")]).toEqual([200, "image/png"]);
  expect((await media("made-up", "looks/8560c9.png")).status).toBe(403);
  // The slashes are encoded so that fetch doesn't resolve the dots itself and the path reaches the
  // service as written.
  expect((await media(mediaToken, "images/..%2F..%2Fstate.json")).status).toBe(404);
  // After three hours the token that worked above is refused for the same picture.
  running.pass(3 * 60 * 60_000);
  expect((await media(mediaToken, "looks/8560c9.png")).status).toBe(403);
});
