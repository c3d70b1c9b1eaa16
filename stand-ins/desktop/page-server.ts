/*
 * Answers Chromium's requests for the app's pages over HTTP on this machine alone, and passes each
 * upgraded connection on as a `WebSocket` with its path. A request goes first to a handler the app
 * has registered for the address, then to a file. Whatever goes wrong on the way ends in a
 * destroyed socket, which the browser sees as a failed load rather than an error page. Text passes
 * through `toBrowser` as it leaves and request addresses through `fromBrowser` as they arrive.
 */
import { createReadStream, readFileSync, statSync } from "node:fs";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { extname } from "node:path";
import { Readable } from "node:stream";
import type { ReadableStream } from "node:stream/web";
import { fromBrowser, toBrowser } from "./addresses.ts";
import { handlerOf, servedFile, type ServedFile } from "./protocol.ts";
import { WebSocket } from "./web-socket.ts";

/**
 * Also decides which files are rewritten: HTML, JavaScript and CSS are treated as text, the rest
 * is sent byte for byte.
 */
const types: Readonly<Record<string, string>> = {
  ".html": "text/html",
  ".js": "text/javascript",
  ".mjs": "text/javascript",
  ".css": "text/css",
  ".json": "application/json",
  ".map": "application/json",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".gif": "image/gif",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
  ".wasm": "application/wasm",
  ".wav": "audio/wav",
  ".mp3": "audio/mpeg",
  ".mp4": "video/mp4",
  ".webm": "video/webm",
  ".pdf": "application/pdf",
};

/** Named after its content, a file never changes. */
const unchanging = /-[\w-]{8}\.(?:js|css)$/;

/** Serves the app's own scheme to Chromium, and takes the socket of each document. Resolves to its port. */
export async function startPageServer(connected: (path: string, socket: WebSocket) => void): Promise<number> {
  const server = createServer((request, response) => {
    answer(request, response).catch(() => request.socket.destroy());
  });
  server.on("upgrade", (request, socket) => connected(request.url ?? "", new WebSocket(request, socket)));
  // The server alone doesn't keep the process running.
  server.unref();
  // Port 0 lets the system pick a free one, which can be read only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return (server.address() as AddressInfo).port;
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const url = new URL(fromBrowser(`http://${request.headers.host}${request.url}`));
  const handler = handlerOf(url);
  if (handler) {
    answerByHandler(await handler(asRequest(url, request)), response);
    return;
  }
  const found = servedFile(url);
  // Browsers ask every site for its icon; the framework has no such habit.
  if (!found && url.pathname === "/favicon.ico") {
    response.writeHead(204).end();
    return;
  }
  // A scheme's own source has no "404": the load fails.
  if (!found || !["GET", "HEAD"].includes(request.method ?? "")) request.socket.destroy();
  else sendFile(found, request, response);
}

function sendFile({ file, headers }: ServedFile, request: IncomingMessage, response: ServerResponse): void {
  const type = types[extname(file).toLowerCase()] ?? "application/octet-stream";
  response.setHeader("accept-ranges", "bytes");
  for (const [name, value] of Object.entries(headers)) response.setHeader(name, toBrowser(value));
  response.setHeader("content-type", type);
  // The framework keeps compiled scripts from one start to the next. A browser does so with what it may keep itself.
  if (unchanging.test(file)) response.setHeader("cache-control", "max-age=31536000, immutable");
  // Rewriting can change the length, so it is measured afterwards in bytes. A range is ignored for
  // these files.
  if (/html|javascript|css/.test(type)) {
    const text = Buffer.from(toBrowser(readFileSync(file, "utf8")));
    response.setHeader("content-length", text.length);
    response.end(text);
    return;
  }
  const { size } = statSync(file);
  // Of 1000 bytes, "bytes=200-" gives start 200 and end 999: status 206 and 800 bytes.
  // "bytes=1000-" starts past the end: status 416 and no body. Other forms, such as "bytes=-500",
  // don't match and get the whole file.
  const range = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? "");
  const start = range ? Number(range[1]) : 0;
  const end = range?.[2] ? Math.min(Number(range[2]), size - 1) : size - 1;
  if (range) {
    response.statusCode = start < size ? 206 : 416;
    response.setHeader("content-range", start < size ? `bytes ${start}-${end}/${size}` : `bytes */${size}`);
  }
  response.setHeader("content-length", Math.max(0, end - start + 1));
  // Also the way for an empty file, whose end is -1 and which leaves nothing to stream.
  if (start > end) response.end();
  else createReadStream(file, { start, end }).pipe(response);
}

function asRequest(url: URL, request: IncomingMessage): Request {
  // A `Request` with GET or HEAD must not have a body, and Node takes a streamed one only with
  // `duplex` set to "half".
  const hasBody = !["GET", "HEAD"].includes(request.method ?? "");
  return new Request(url, {
    method: request.method ?? "GET",
    headers: request.headers as Record<string, string>,
    ...(hasBody && { body: Readable.toWeb(request) as unknown as BodyInit, duplex: "half" }),
  });
}

function answerByHandler(answered: Response, response: ServerResponse): void {
  // `Response.error()` has this type. The throw reaches the catch in `startPageServer`, which cuts
  // the connection.
  if (answered.type === "error") throw new Error("the handler refused");
  for (const [name, value] of answered.headers) response.setHeader(name, toBrowser(value));
  response.statusCode = answered.status;
  if (answered.body) Readable.fromWeb(answered.body as ReadableStream).pipe(response);
  else response.end();
}
