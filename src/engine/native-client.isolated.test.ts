/*
 * Runs the session store and the native client together against a local Connect server, with a
 * temporary data folder and a fake keychain behind the main process's asks. `start` builds a new
 * store and client over the same folder, so calling it again plays a restart of the engine. The
 * tests then compare the authorization headers the server saw, the reported session changes and
 * the files left behind. Their state lives in module variables that are set anew before each test,
 * so these tests must not run concurrently.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Code, ConnectError, createClient, createContextValues } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { pageLeft } from "~/packages/engine/page-server.ts";
import { apiTransport } from "~/packages/engine/transport.ts";
import { connectServer } from "~/tests/connect-server.ts";
import { handClock } from "~/tests/hand-clock.ts";
import type { MainProcess } from "./main-process.ts";
import { nativeClient } from "./native-client.ts";
import { sessionStore } from "./session.ts";

/**
 * Hoisted together with the `vi.mock` below, which Vitest lifts above the imports. A path added
 * here makes the mocked `rm` throw.
 */
const undeletable = vi.hoisted(() => new Set<string>());
vi.mock(import("node:fs/promises"), async (original) => {
  const files = await original();
  return {
    ...files,
    rm: async (path, options) => {
      if (undeletable.has(String(path))) throw new Error("this folder keeps its files");
      await files.rm(path, options);
    },
  };
});

/** Stands for the operating system's string encryption; `locked` refuses everything. */
let keychain: { locked: boolean; whileSealing: () => void };
let server: Awaited<ReturnType<typeof connectServer>>;
let data: string;
let file: string;
/** What the server saw, call by call. */
let requests: { readonly url?: string; readonly type?: string; readonly authorization?: string }[];
let sessionToken: string;
let log: ReturnType<typeof vi.fn<(event: string, details?: object) => Promise<void>>>;
let changes: boolean[];
/** Something in front of the API fails the call that ends the session. */
let isAnswerLost: boolean;

beforeEach(async () => {
  keychain = { locked: false, whileSealing: () => {} };
  requests = [];
  changes = [];
  sessionToken = "secret-token:{1|2}";
  log = vi.fn<(event: string, details?: object) => Promise<void>>(async () => {});
  data = await mkdtemp(join(tmpdir(), "zumo-session-"));
  isAnswerLost = false;
  // Reads the variable at each call, so a test can change the token that the next sign-in hands
  // out.
  const signIn = () => ({ sessionToken });
  const end = () => {
    if (isAnswerLost) throw new ConnectError("", Code.Unavailable);
    return {};
  };
  server = await connectServer(
    ({ service }) => {
      service(AuthService, {
        verifyCode: signIn,
        finishBrowserSignIn: signIn,
        getSession: () => ({}),
        signOut: end,
      });
      service(UserService, { deleteUser: end });
      service(SessionService, { transcribeDictation: () => ({ text: "hello" }) });
    },
    ({ url, headers }) =>
      requests.push({ url, type: headers["content-type"], authorization: headers.authorization }),
  );
  // Must match the name the store picks: one file for each API origin, encoded because an origin's
  // slashes can't stand in a file name.
  file = join(data, `session-${encodeURIComponent(server.origin)}`);
});

afterEach(async () => {
  undeletable.clear();
  await server.close();
  await rm(data, { recursive: true });
});

test("a sign-in lasts across restarts, and its token reaches nobody but the API", async () => {
  const first = start();
  // The caller gets an empty token, because the real one is taken out of the response on its way.
  expect(await first.auth.verifyCode({ code: "123456" })).toMatchObject({ sessionToken: "" });
  expect(changes).toEqual([false]);
  await start().auth.getSession({});

  // The sign-in itself went out without a token. The second call comes from a new start, which can
  // know the token from the disk alone.
  expect(requests.map((request) => request.authorization)).toEqual([undefined, "Bearer secret-token:{1|2}"]);
  // The mask drops the file type bits and leaves the permissions: reading and writing for the
  // owner, nothing for others.
  expect((await stat(file)).mode & 0o777).toBe(0o600);
  for (const name of await readdir(data)) {
    expect(await readFile(join(data, name), "utf8")).not.toContain("secret-token");
  }
  expect(JSON.stringify(log.mock.calls)).not.toContain("secret-token");
});

test.each([
  ["signing out", "removed"],
  ["deleting the account", "removed"],
  ["signing out", "undeletable"],
] as const)("after %s, with the session file %s, nobody is signed in", async (way, fate) => {
  const { auth, user } = start();
  await auth.verifyCode({});
  // The session file stays on the disk in this case, yet the next start must not send its token.
  if (fate === "undeletable") undeletable.add(file);
  await (way === "signing out" ? auth.signOut({}) : user.deleteUser({}));
  await auth.getSession({});
  await start().auth.getSession({});

  expect(changes).toEqual([false, true]);
  // The last two calls come from the engine that signed out and from a restarted one.
  expect(requests.slice(-2).map((request) => request.authorization)).toEqual([undefined, undefined]);
  expect(log).not.toHaveBeenCalled();
});

test.each(["signing out", "deleting the account"])(
  "when the answer to %s gets lost, nobody is signed in as soon as the service says so",
  async (way) => {
    const { auth, user } = start();
    await auth.verifyCode({});
    isAnswerLost = true;
    await expect(way === "signing out" ? auth.signOut({}) : user.deleteUser({})).rejects.toMatchObject({
      code: Code.Unavailable,
    });
    expect(changes).toEqual([false]);
    // After a failed sign-out, an answer without a session is what ends it, so the second call
    // goes out without a token. Where no sign-out was tried, as in the tests further down, the
    // same answer leaves the session file in place.
    await auth.getSession({});
    await auth.getSession({});

    expect(changes).toEqual([false, true]);
    expect(requests.at(-1)?.authorization).toBeUndefined();
    expect(await readdir(data)).toEqual([]);
  },
);

test.each([
  ["closes the window before the answer", "signed out"],
  ["reads that it failed", "signed in"],
])("who signs out while the service fails, and %s, is %s at the next start", async (_, outcome) => {
  const { auth, clock } = start();
  await auth.verifyCode({});
  isAnswerLost = true;
  const window = new AbortController();
  // The `pageLeft` signal tells the client that the window which made the call is gone.
  const contextValues = createContextValues().set(pageLeft, window.signal);
  const signingOut = auth.signOut({}, { contextValues });
  // Closed before the answer, the window can't show the failure, so the wish to sign out has to be
  // carried on without it.
  if (outcome === "signed out") window.abort();
  await expect(signingOut).rejects.toMatchObject({ code: Code.Unavailable });
  await clock.play(10_000);
  // Where the failure was read first, closing the window afterwards must not turn into a sign-out.
  // In the other case the signal has already fired and this does nothing.
  window.abort();
  expect(changes).toEqual(outcome === "signed out" ? [false, true] : [false]);

  isAnswerLost = false;
  requests = [];
  const next = start();
  // Signed out, this sends the kept token once more to end the session, and `getSession` follows
  // without one. Signed in, it sends nothing, so the one request seen is `getSession` with the
  // token.
  await next.endLast();
  await next.auth.getSession({});
  const bearer = "Bearer secret-token:{1|2}";
  expect(requests.map(({ authorization }) => authorization)).toEqual(
    outcome === "signed out" ? [bearer, undefined] : [bearer],
  );
  expect(await readdir(data)).toHaveLength(outcome === "signed out" ? 0 : 1);
});

test("a session that can't be kept fails the sign-in and leaves the last one in force", async () => {
  const { auth } = start();
  await auth.verifyCode({});
  const kept = await readFile(file, "utf8");
  // The space makes this token unacceptable, and the empty one below is refused too. Neither may
  // touch the session in force.
  sessionToken = "other token";
  await expect(auth.verifyCode({})).rejects.toMatchObject({ code: Code.FailedPrecondition });
  sessionToken = "";
  await expect(auth.verifyCode({})).rejects.toMatchObject({
    code: Code.FailedPrecondition,
    rawMessage: "Zumo couldn’t keep you signed in. Request a new code and try again.",
  });
  // The token is well formed this time, so the failure comes from the locked keychain alone.
  sessionToken = "other-token";
  keychain.locked = true;
  await expect(auth.finishBrowserSignIn({})).rejects.toMatchObject({
    code: Code.FailedPrecondition,
    rawMessage: "Zumo couldn’t keep you signed in. Try again.",
  });
  await auth.getSession({});

  // The old session must survive both in memory, as this header shows, and byte for byte on the
  // disk.
  expect(requests.at(-1)?.authorization).toBe("Bearer secret-token:{1|2}");
  expect(await readFile(file, "utf8")).toBe(kept);
});

test("a sign-in that was given up signs nobody in", async () => {
  const { auth } = start();
  const givenUp = new AbortController();
  // The API has answered by then; only the token's keeping is left.
  keychain.whileSealing = () => givenUp.abort();
  await expect(auth.finishBrowserSignIn({}, { signal: givenUp.signal })).rejects.toMatchObject({
    code: Code.Canceled,
  });
  await auth.getSession({});
  expect(requests.at(-1)?.authorization).toBeUndefined();
  // Even a token that was already being sealed must leave no file behind.
  expect(await readdir(data)).toEqual([]);
});

test("a session found in the clear is sealed, and goes from the disk where it can't be", async () => {
  await writeFile(file, "old-token\n");
  await start().auth.getSession({});
  expect(requests.at(-1)?.authorization).toBe("Bearer old-token");
  expect(await readFile(file, "utf8")).toBe(seal("old-token"));

  await writeFile(file, "old-token\n");
  // Without the keychain the token still serves this run, but its clear text is deleted, so a
  // later start finds no session.
  keychain.locked = true;
  await start().auth.getSession({});
  expect(requests.at(-1)?.authorization).toBe("Bearer old-token");
  expect(await readdir(data)).toEqual([]);
});

test.each([
  ["truncated", () => writeFile(file, seal("secret-token").slice(0, 10))],
  ["another program's", () => writeFile(file, Buffer.from([0, 255, 10, 13, 200]))],
  ["a folder", () => mkdir(file)],
])("a session file that is %s reads as signed out", async (_, spoil) => {
  await spoil();
  await start().auth.getSession({});
  expect(requests.at(-1)?.authorization).toBeUndefined();
  // An unreadable file is logged once and the call goes out without a token, rather than failing.
  expect(log).toHaveBeenCalledExactlyOnceWith("session:unreadable", { error: expect.any(String) });
});

test("an API out of reach is a network failure by its cause", async () => {
  const { auth } = start();
  // `afterEach` closes the server again, so its `close` has to bear a second call.
  await server.close();
  await expect(auth.getSession({})).rejects.toMatchObject({ cause: { name: "TypeError" } });
});

test("dictated audio travels as bytes, everything else as JSON", async () => {
  const { auth, session } = start();
  expect(await session.transcribeDictation({ audio: new Uint8Array([1, 2]) })).toMatchObject({
    text: "hello",
  });
  await auth.getSession({});
  expect(requests.map((request) => request.type)).toEqual(["application/proto", "application/json"]);
});

/** The API as a freshly started engine sees it. */
function start() {
  const clock = handClock();
  // The store is new each time, so nothing carries over in memory from an earlier start. The
  // folder, the log and `changes` are shared.
  const store = sessionStore({ data, api: server.origin, sealed: true }, keychainMain(), log);
  const identity = nativeClient(
    { version: "1.2.3", clientVersion: "desktop:test:1.2.3+4", clientKey: "" },
    store,
    Promise.resolve("device"),
    log,
    clock,
  );
  identity.onSession((ended) => changes.push(ended));
  const api = apiTransport({ baseUrl: `${server.origin}/api`, interceptors: [identity.interceptor] });
  return {
    clock,
    endLast: () => identity.endLast(api),
    auth: createClient(AuthService, api),
    user: createClient(UserService, api),
    session: createClient(SessionService, api),
  };
}

function keychainMain(): MainProcess {
  return {
    post: () => {},
    answer: () => {},
    ask: async (type, text) => {
      if (keychain.locked) throw new Error(`main could not answer ${type}`);
      if (type === "seal") {
        keychain.whileSealing();
        return seal(text);
      }
      const opened = Buffer.from(text, "base64").toString("latin1");
      // The closing mark reveals a cut file: the sealed "secret-token" cut to 10 characters
      // decodes to "v107365", which lacks the "!".
      if (!opened.startsWith("v10") || !opened.endsWith("!")) throw new Error("main could not answer open");
      return Buffer.from(opened.slice(3, -1), "hex").toString();
    },
  };
}

/**
 * Reversible without a key, but enough to keep the clear token out of the files the tests search.
 * For "a" the text before base64 is "v1061!".
 */
function seal(token: string): string {
  return Buffer.from(`v10${Buffer.from(token).toString("hex")}!`).toString("base64");
}
