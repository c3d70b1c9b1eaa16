import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import {
  Code,
  createClient,
  createRouterTransport,
  type Client,
  type Interceptor,
} from "@connectrpc/connect";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { SignInProvider } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { SignInService } from "~/packages/api/gen/zumo/desktop/v1/sign_in_pb.ts";
import { apiTransport } from "~/packages/engine/transport.ts";
import { startCloud, type RunningCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { failureOf } from "~/stand-ins/cloud/testing/client.ts";
import { browserSignIn } from "./sign-in.ts";

let cloud: RunningCloud;
let data: string;
let calls: string[];
let openBrowser: ReturnType<typeof vi.fn<(url: string) => void>>;
let signedIn: ReturnType<typeof vi.fn<() => void>>;
let signIn: Client<typeof SignInService>["signInInBrowser"];

const google = { provider: SignInProvider.GOOGLE };

beforeEach(async () => {
  data = await mkdtemp(join(tmpdir(), "zumo-sign-in-"));
  cloud = await startCloud({ port: 0, data });
  openBrowser = vi.fn<(url: string) => void>();
  signedIn = vi.fn<() => void>();
  calls = [];
  // Notes each API method before the request goes on, so a test can wait until a certain call is
  // under way.
  const note: Interceptor = (next) => (request) => {
    calls.push(request.method.name);
    return next(request);
  };
  const api = apiTransport({ baseUrl: `${cloud.origin}/api`, interceptors: [note] });
  const service = browserSignIn(api, openBrowser, signedIn, async () => {});
  signIn = createClient(
    SignInService,
    createRouterTransport((router) => void router.service(SignInService, service)),
  ).signInInBrowser;
});

afterEach(async () => {
  // The cloud closes before the folder it was given for its data is removed.
  await cloud.close();
  await rm(data, { recursive: true });
});

test("signs in through the browser, by one callback only", async () => {
  const answer = signIn(google);
  const callback = await answerProvider(await openedPage(), "maya@tidewater.example");
  // A request for another path gets a 404 and doesn't use up the one answer: the real callback
  // below still works.
  const elsewhere = await fetch(new URL("/favicon.ico", callback));
  expect(elsewhere.status).toBe(404);

  // The first request isn't awaited, so the second can arrive while that one is handled or after
  // the listener has closed. A refused connection becomes undefined here and counts as a 404
  // below.
  const first = fetch(callback);
  const second = await fetch(callback).catch(() => undefined);
  const page = await first;
  expect(page.status).toBe(200);
  expect(await page.text()).toContain("You’re signed in");
  expect(second?.status ?? 404).toBe(404);
  expect(await answer).toMatchObject({ $typeName: "zumo.desktop.v1.SignInInBrowserResponse" });
  expect(signedIn).toHaveBeenCalledOnce();
  // Once the call has answered, its listener is closed, so the same address refuses connections.
  await expect(fetch(callback)).rejects.toThrow("fetch failed");
});

// Each row is laid over the query of a real callback without its code. The state stays genuine
// unless the row replaces it, so only the last row fails on the state. The second row shows that
// an error wins over a code beside it.
test.each([
  ["a cancelled one", { error: "canceled" }, Code.Canceled, "Google sign-in was canceled."],
  [
    "a refusal beside a code",
    { code: "a", error: "linked" },
    Code.PermissionDenied,
    "This Zumo account uses a different Apple Account.",
  ],
  [
    "no code",
    {},
    Code.PermissionDenied,
    "Google sign-in didn’t finish. Make sure you have an invitation, or use an email code.",
  ],
  ["a foreign state", { code: "a", state: "b" }, Code.Aborted, "Google sign-in didn’t finish. Try again."],
])("%s fails the call and tells the browser", async (_, changes, code, message) => {
  const failure = failureOf(signIn(google));
  const callback = new URL(await answerProvider(await openedPage(), "maya@tidewater.example"));
  // Removed first, so that the row without changes arrives with neither a code nor an error.
  callback.searchParams.delete("code");
  for (const [name, value] of Object.entries(changes)) callback.searchParams.set(name, value);
  const page = await fetch(callback);
  expect(page.status).toBe(400);
  expect(await page.text()).toContain("Sign-in didn’t finish");
  expect(await failure).toMatchObject({ code, rawMessage: message });
  expect(signedIn).not.toHaveBeenCalled();
});

test("a newer sign-in takes over from the one that waits", async () => {
  const first = failureOf(signIn(google));
  const oldPage = await openedPage();
  // The newer call aborts the first attempt with that attempt's own reason, which is why the
  // message names Google though Apple was asked for.
  const second = signIn({ provider: SignInProvider.APPLE });
  expect(await first).toMatchObject({ code: Code.Canceled, rawMessage: "Google sign-in was canceled." });
  // The old page still sends the browser back, but nobody listens at that address anymore.
  await expect(fetch(await answerProvider(oldPage, "maya@tidewater.example"))).rejects.toThrow(
    "fetch failed",
  );
  // The browser was opened twice by now, and `openedPage` returns the page of the latest call.
  await fetch(await answerProvider(await openedPage(2), "maya@tidewater.example"));
  await second;
});

test("a sign-in that its page gave up ends its exchange with the API", async () => {
  const givenUp = new AbortController();
  const failure = failureOf(signIn(google, { signal: givenUp.signal }));
  const callback = await answerProvider(await openedPage(), "maya@tidewater.example");
  // Set only now, because the fault concerns the finishing call and the start had to succeed
  // first.
  cloud.setFaults({ "AuthService/FinishBrowserSignIn": { silent: true } });
  const page = fetch(callback);
  // Aborting before this call is under way would test an earlier step of the sign-in.
  await vi.waitFor(() => expect(calls).toContain("FinishBrowserSignIn"));
  givenUp.abort();
  expect(await failure).toMatchObject({ code: Code.Canceled });
  // The aborted exchange makes the handler reject, and closing the listener lets a request under
  // way finish, so the browser still gets its page.
  expect((await page).status).toBe(400);
});

test("when the API refuses to start, no browser opens", async () => {
  cloud.setFaults({ "AuthService/StartBrowserSignIn": { code: "unavailable", message: "Not now." } });
  expect(await failureOf(signIn(google))).toMatchObject({ rawMessage: "Not now." });
  expect(openBrowser).not.toHaveBeenCalled();
});

/** The provider's page that the browser was sent to. */
async function openedPage(count = 1): Promise<string> {
  await vi.waitFor(() => expect(openBrowser).toHaveBeenCalledTimes(count));
  return openBrowser.mock.lastCall![0];
}

/** Chooses an account at the provider, and gives the address it sends the browser back to. */
async function answerProvider(page: string, email: string): Promise<string> {
  // Following the redirect would already use up the callback, so its address is read from the
  // header.
  const response = await fetch(page, {
    method: "POST",
    body: new URLSearchParams({ email }),
    redirect: "manual",
  });
  return response.headers.get("location")!;
}
