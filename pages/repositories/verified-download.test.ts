import { createHash } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { onlineManager } from "@tanstack/react-query";
import { afterAll, beforeAll, expect, test } from "vitest";
import { handClock } from "~/tests/hand-clock.ts";
import { type DownloadInfo, downloadVerified } from "./verified-download.ts";

type Answer = (request: IncomingMessage, response: ServerResponse) => void;

const file = Buffer.from("first-second-third!");
const asked: string[] = [];
let answers: Answer[] = [];
let origin = "";
const clock = handClock();

const server = createServer((request, response) => {
  const { range = "all", "if-range": etag } = request.headers;
  asked.push(etag ? `${range} if ${String(etag)}` : range);
  answers.shift()!(request, response);
});
beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

/** In chunks of six bytes. */
function infoOf(bytes: Buffer, path = "/"): DownloadInfo {
  const chunks = Array.from({ length: Math.ceil(bytes.length / 6) }, (_, index) => {
    const chunk = bytes.subarray(index * 6, index * 6 + 6);
    return { digest: createHash("sha256").update(chunk).digest("hex"), length: BigInt(chunk.length) };
  });
  // The server's address is known only once the tests run.
  return {
    get url() {
      return origin + path;
    },
    sizeBytes: BigInt(bytes.length),
    chunks,
  };
}

const whole =
  (bytes = file, etag = '"1"'): Answer =>
  (_, response) =>
    void response.writeHead(200, { etag }).end(bytes);
const rest =
  (from: number): Answer =>
  (_, response) => {
    const range = `bytes ${from}-${file.length - 1}/${file.length}`;
    response.writeHead(206, { etag: '"1"', "content-range": range }).end(file.subarray(from));
  };
const status =
  (code: number): Answer =>
  (_, response) =>
    void response.writeHead(code).end();
/** Nothing comes, for as long as a connection may be silent. */
const silent: Answer = () => clock.pass(30_000);
/** Breaks off after the bytes given. */
const cut =
  (length: number): Answer =>
  (_, response) => {
    response.writeHead(200, { etag: '"1"', "content-length": file.length });
    response.write(file.subarray(0, length), () => response.socket!.destroy());
  };

async function download(
  script: Answer[],
  options: { readonly canRestart?: boolean; readonly info?: DownloadInfo } = {},
) {
  answers = [...script];
  asked.splice(0);
  const taken: Uint8Array[] = [];
  const target = {
    write: (bytes: Uint8Array) => void taken.push(bytes),
    ...(options.canRestart !== false && { restart: () => void taken.splice(0) }),
  };
  const error = await downloadVerified(
    options.info ?? infoOf(file),
    async () => infoOf(file, "/fresh"),
    target,
    clock,
  ).then(
    () => "",
    (reason: Error) => reason.message,
  );
  return { error, saved: Buffer.concat(taken).toString(), asked: [...asked] };
}

const damaged = "The file could not be downloaded. Please try again.";
const spoiled = Buffer.from("first-secXnd-third!");

test.each<[string, Answer[], readonly string[]]>([
  ["breaks off", [cut(14), rest(12)], ["all", 'bytes=12- if "1"']],
  ["is damaged on the way", [whole(spoiled), rest(6)], ["all", 'bytes=6- if "1"']],
  [
    "has an address that expires",
    [cut(8), status(403), rest(6)],
    ["all", 'bytes=6- if "1"', 'bytes=6- if "1"'],
  ],
  ["is sent whole again", [cut(8), whole()], ["all", 'bytes=6- if "1"']],
  ["has a store that is busy", [status(503), whole()], ["all", "all"]],
  ["stands still", [silent, whole()], ["all", "all"]],
])("a file that %s is saved whole", async (_, script, expected) => {
  expect(await download(script)).toEqual({ error: "", saved: file.toString(), asked: expected });
});

test("a file whose network goes is saved whole once it is back", async () => {
  const lost: Answer = (_, response) => {
    onlineManager.setOnline(false);
    response.socket!.destroy();
  };
  const saving = download([lost, whole()]);
  await expect.poll(() => onlineManager.hasListeners()).toBe(true);
  onlineManager.setOnline(true);
  expect(await saving).toEqual({ error: "", saved: file.toString(), asked: ["all", "all"] });
});

const other = infoOf(Buffer.from("other!second-third!"));

test.each<[string, Answer[], DownloadInfo?]>([
  ["damaged for good", [whole(), whole(), whole()], other],
  ["refused from the start", [status(403)]],
  ["never sent", [silent, silent, silent]],
  ["cut into other pieces than announced", [], { ...infoOf(file), sizeBytes: 5n }],
])("nothing is saved of a file that is %s", async (_, script, info) => {
  expect(await download(script, { info })).toMatchObject({ error: damaged, saved: "" });
});

test("a file that is longer than announced is refused", async () => {
  expect(await download([whole(Buffer.concat([file, file]))])).toMatchObject({ error: damaged });
});

test("a file that changes on the way is never mixed", async () => {
  const changed = "This file changed while you were saving. Try again.";
  expect(await download([cut(8), whole()], { canRestart: false })).toMatchObject({ error: changed });
  expect(await download([cut(8), cut(8), cut(8), whole()])).toMatchObject({ error: changed });
  expect((await download([], { info: infoOf(Buffer.alloc(0)) })).asked).toEqual([]);
});
