/*
 * Turns a plain HTTP request into an answer by offering it to a list of pages, one after another,
 * until one of them takes it. Each page gets a small PageRequest instead of the Node request, and
 * reports by its result whether it has answered. Cross-origin headers are set before any page
 * runs, preflights end early, and a page that throws is turned into a 500 here.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import type { Cloud } from "./cloud.ts";
import { type Page, type PageRequest, send } from "./page.ts";
import { assetPages } from "./pages/assets.ts";
import { bytePages } from "./pages/bytes.ts";
import { checkoutPages } from "./pages/checkout.ts";
import { connectPages } from "./pages/connect.ts";
import { crashReportPages } from "./pages/crash-reports.ts";
import { type Development, developmentPages } from "./pages/development.ts";
import { gatewayPages } from "./pages/gateway.ts";
import { mediaPages, previewPages } from "./pages/media.ts";
import { providerPages } from "./pages/provider.ts";
import { releasePages } from "./pages/releases.ts";
import { sessionPages } from "./pages/sessions.ts";
import { tracePages } from "./pages/traces.ts";
import { websitePages } from "./pages/website.ts";

/**
 * The limit is 64 MiB, which is 67,108,864 bytes; a body of exactly that size still passes.
 */
const bodyLimit = 64 * 1024 * 1024;

/** Everything the service answers besides its RPCs: media, bytes, sign-in pages and switches. */
export function pages(
  cloud: Cloud,
  development: Development,
): (request: IncomingMessage, response: ServerResponse) => Promise<void> {
  // The order counts: the first page that doesn't give false ends the search, so a page with a
  // broad pattern hides those after it.
  const all: readonly Page[] = [
    developmentPages(cloud, development),
    sessionPages(cloud),
    providerPages(cloud),
    mediaPages(cloud),
    releasePages(cloud),
    crashReportPages(cloud),
    previewPages(cloud),
    bytePages(cloud),
    checkoutPages(cloud),
    connectPages(cloud),
    gatewayPages(cloud),
    assetPages(),
    tracePages,
    websitePages,
  ];
  return async (request, response) => {
    // This has to come before any page writes its head, since headers can't be added afterwards. A
    // page that sets the same header in writeHead overrides it.
    allowPages(request, response);
    if (request.method === "OPTIONS") {
      response.writeHead(204).end();
      return;
    }
    const page: PageRequest = {
      method: request.method ?? "GET",
      url: new URL(request.url ?? "/", cloud.origin()),
      headers: request.headers,
      // The body is read only when a page asks for it, so a page can refuse by the headers alone.
      // It drains the request stream, so a page should call it once and keep the result.
      body: () => readBody(request),
    };
    try {
      for (const answer of all) {
        if (await answer(page, response)) return;
      }
      send(response, 404, "text/plain", "Nothing is here.");
    } catch (error) {
      if (!request.destroyed) console.error(`${page.method} ${page.url.pathname} failed`, error);
      // Once the head is out the status can't change, so an answer that fails midway is just
      // ended.
      if (!response.headersSent) response.writeHead(500);
      response.end();
    }
  };
}

/** The pages of the app and of its development server fetch bytes across origins, without credentials. */
function allowPages(request: IncomingMessage, response: ServerResponse): void {
  const { origin } = request.headers;
  // Set even for origins that are refused, so that a cache doesn't hand one origin's answer to
  // another.
  response.setHeader("vary", "origin");
  if (!origin || !/^(app:\/\/zumo|http:\/\/(zumo\.localhost|localhost|127\.0\.0\.1)(:\d+)?)$/.test(origin))
    return;
  response.setHeader("access-control-allow-origin", origin);
  response.setHeader("access-control-expose-headers", "etag, content-range, accept-ranges, content-length");
  if (request.method !== "OPTIONS") return;
  response.setHeader("access-control-allow-methods", "GET, HEAD, PUT, POST");
  response.setHeader("access-control-allow-headers", request.headers["access-control-request-headers"] ?? "");
  response.setHeader("access-control-max-age", "600");
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request as AsyncIterable<Buffer>) {
    size += piece.length;
    // The size is checked before the piece is kept, so memory stays near the limit. The error
    // surfaces in the page that asked for the body and, if not caught there, becomes a 500.
    if (size > bodyLimit) throw new Error("The request is too large.");
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}
