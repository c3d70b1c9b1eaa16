import { once } from "node:events";
import { mkdir, mkdtemp, readdir, readFile, rm, utimes } from "node:fs/promises";
import { createServer, type IncomingHttpHeaders, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { Code, createClient, createRouterTransport, type Client } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ClipboardService } from "~/packages/api/gen/zumo/desktop/v1/clipboard_pb.ts";
import { FileService } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { implement, inProcess } from "~/packages/engine/in-process.ts";
import { failureOf } from "~/stand-ins/cloud/testing/client.ts";
import { clipboard } from "./clipboard.ts";

const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock(import("node:fs/promises"), async (original) => {
  const files = await original();
  return {
    ...files,
    rename: async (from, to) => {
      if (disk.isFull) throw Object.assign(new Error("no space left"), { code: "ENOSPC" });
      await files.rename(from, to);
    },
  };
});

let store: Server;
/** Headers of every download. */
let downloads: IncomingHttpHeaders[];
let folder: string;
let putOnClipboard: ReturnType<typeof vi.fn<(file: string) => Promise<string>>>;
let copyFile: Client<typeof ClipboardService>["copyFile"];

beforeEach(async () => {
  disk.isFull = false;
  downloads = [];
  folder = join(await mkdtemp(join(tmpdir(), "zumo-copies-")), "Copied");
  store = createServer((request, response) => {
    downloads.push(request.headers);
    if (request.url === "/moved") response.writeHead(302, { location: "/clip" }).end();
    else if (request.url === "/gone") response.writeHead(403).end("expired");
    else if (request.url === "/endless") response.write("the beginning");
    else response.end("moving pictures");
  });
  store.listen(0, "127.0.0.1");
  await once(store, "listening");
  const origin = `http://127.0.0.1:${(store.address() as AddressInfo).port}`;
  // A file's path is also where its bytes lie.
  const api = createRouterTransport(({ service }) => {
    service(FileService, {
      resolvePath: ({ path }) => (path === "/none" ? {} : { entry: { nodeId: path, name: "clip.mp4" } }),
      openRead: ({ nodeId }) => ({ downloadUrl: nodeId }),
    });
  });
  putOnClipboard = vi.fn<(file: string) => Promise<string>>(async () => "");
  const service = clipboard(api, origin, folder, putOnClipboard, fetch);
  copyFile = createClient(ClipboardService, inProcess([implement(ClipboardService, service)])).copyFile;
});

afterEach(async () => {
  store.closeAllConnections();
  store.close();
  await rm(join(folder, ".."), { recursive: true });
});

test("puts a real file on the clipboard, fetched without the person's identity", async () => {
  await copyFile({ path: "/clip" });
  const [file] = putOnClipboard.mock.lastCall!;
  expect(basename(file)).toBe("clip.mp4");
  expect(await readFile(file, "utf8")).toBe("moving pictures");
  expect(downloads[0]).not.toHaveProperty("authorization");
});

test.each([
  ["/none", Code.NotFound, "This file is no longer here."],
  ["/gone", Code.Unavailable, "clip.mp4 could not be read. Please try again."],
  ["/moved", Code.Unavailable, "clip.mp4 could not be read. Please try again."],
  ["/clip", Code.Internal, "This file couldn’t be put on the clipboard."],
])("a copy of %s that fails says why and leaves nothing behind", async (path, code, message) => {
  putOnClipboard.mockRejectedValue(new Error("main could not answer copy"));
  expect(await failureOf(copyFile({ path }))).toMatchObject({ code, rawMessage: message });
  expect(await readdir(folder).catch(() => [])).toEqual([]);
});

test("a full disk is told as such", async () => {
  disk.isFull = true;
  expect(await failureOf(copyFile({ path: "/clip" }))).toMatchObject({
    code: Code.ResourceExhausted,
    rawMessage: "This Mac is out of space, so the file couldn’t be copied.",
  });
  expect(await readdir(folder)).toEqual([]);
});

test("a newer copy takes over from one under way", async () => {
  const first = failureOf(copyFile({ path: "/endless" }));
  await vi.waitFor(async () => expect(await readdir(folder)).toHaveLength(1));
  await copyFile({ path: "/clip" });
  expect(await first).toMatchObject({ code: Code.Canceled });
  expect(await readdir(folder)).toHaveLength(1);
  expect(putOnClipboard).toHaveBeenCalledOnce();
});

test("copies go after a day, but never the newest", async () => {
  const hoursAgo = { oldest: 40, newest: 30, "cut-off.saving": 25, "late.saving": 1 };
  for (const [name, hours] of Object.entries(hoursAgo)) {
    await mkdir(join(folder, name), { recursive: true });
    const madeAt = Date.now() / 1000 - hours * 3600;
    await utimes(join(folder, name), madeAt, madeAt);
  }
  clipboard(
    createRouterTransport(() => {}),
    "",
    folder,
    putOnClipboard,
    fetch,
  );
  await vi.waitFor(async () => expect(await readdir(folder)).toEqual(["late.saving", "newest"]));
});
