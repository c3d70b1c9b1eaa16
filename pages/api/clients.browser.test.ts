/*
 * Runs the page's real clients against an in-memory API, joined by a message channel in place of
 * the desktop app's engine. It checks that file addresses are resolved against the API's origin
 * and that media addresses change with the account.
 */
import { createRouterTransport } from "@connectrpc/connect";
import { expect, test, vi } from "vitest";
import { pageMessages } from "~/packages/agreed/page-messages.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { FileService } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { serve } from "~/packages/engine/page-server.ts";
import { mediaUrl } from "~/pages/platform/media.ts";
import { authClient } from "./clients/auth.ts";
import { fileClient } from "./clients/file.ts";
import { sessionQuery } from "./queries.ts";
import { AppQueryClient } from "./query-client.ts";

// The page reads the API's origin as it loads, so that it must be there before any import.
vi.hoisted(() => {
  const bridge = { platform: "darwin", api: "https://api.zumo.example", crashReports: false };
  Object.defineProperty(window, "zumoDesktop", { value: bridge });
});

/**
 * Who is signed in at the API. Verifying a code switches it for good, so a test added after the
 * last one starts as bob.
 */
let person = "ada";
const api = createRouterTransport(({ service }) => {
  service(AuthService, {
    getSession: () => ({ mediaToken: `token-of-${person}` }),
    verifyCode: () => {
      person = "bob";
      return {};
    },
  });
  service(FileService, {
    // Echoes the node's id as the address, so that a test chooses what the service answers.
    openRead: ({ nodeId }) => ({ downloadUrl: nodeId }),
  });
});
// Completes the bridge that was set up before the imports, now that there is an API to serve. The
// far port is served before the near one is handed to the page.
Object.assign(window.zumoDesktop!, {
  connectEngine() {
    const { port1, port2 } = new MessageChannel();
    serve(port2, api, [AuthService, FileService]);
    window.postMessage({ type: pageMessages.port }, location.origin, [port1]);
  },
});

test("a file is read from the API's origin, whatever the page's own is", async () => {
  // One address relative to the API, one absolute elsewhere, and none at all. The escaped slash
  // must survive the resolving.
  const given = ["/read/1?sig=a%2Fb", "https://bytes.example/1", ""];
  const answers = await Promise.all(given.map((nodeId) => fileClient.openRead({ nodeId })));
  expect(answers.map(({ downloadUrl }) => downloadUrl)).toEqual([
    "https://api.zumo.example/read/1?sig=a%2Fb",
    "https://bytes.example/1",
    "",
  ]);
});

test("pictures of the last account are gone as soon as somebody else signed in", async () => {
  const queries = new AppQueryClient();
  await queries.fetchQuery(sessionQuery);
  const picture = mediaUrl("/images/me");
  expect(picture).toBe("https://api.zumo.example/api/media/token-of-ada/images/me");
  // With a stale time of 0 the session is really fetched again. The same person's token must leave
  // the address as it was.
  await queries.fetchQuery({ ...sessionQuery, staleTime: 0 });
  expect(mediaUrl("/images/me")).toBe(picture);

  await authClient.verifyCode({ code: "123456" });
  await queries.fetchQuery({ ...sessionQuery, staleTime: 0 });
  expect(mediaUrl("/images/me")).toContain("/token-of-bob/");
});
