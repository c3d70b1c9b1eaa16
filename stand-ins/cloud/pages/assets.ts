import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import { assetFiles, assetTable } from "~/scripts/assets.ts";
import { mediaType } from "../files/media-types.ts";
import { type Page, send } from "../page.ts";

/** The static files that the pages load by the digest of their content: the font, pictures and clips. */
export function assetPages(): Page {
  const files = assetFiles();
  return ({ url }, response) => {
    const [, digest, name = ""] = /^\/([0-9a-f]{64})\/([\w.-]+)$/.exec(url.pathname) ?? [];
    const file = files.get(name);
    if (!digest || !file) return false;
    const bytes = readFileSync(file);
    if (createHash("sha256").update(bytes).digest("hex") !== digest) return false;
    return send(response, 200, mediaType(name), bytes, {
      "access-control-allow-origin": "*",
      "cache-control": "public, max-age=31536000, immutable",
    });
  };
}

const takeOverMs = 2_000;

/**
 * Answers at the origin that the pages were built with. Another running service may do so already;
 * an address names its content, so it doesn't matter which one answers.
 */
export function serveAssets(): Server {
  const answer = assetPages();
  const server = createServer((request, response) => {
    const page = {
      method: request.method ?? "GET",
      url: new URL(request.url ?? "/", "http://127.0.0.1"),
      headers: request.headers,
      body: () => Promise.resolve(Buffer.of()),
    };
    if (!answer(page, response)) response.writeHead(404).end();
  });
  const listen = () => void server.listen(Number(new URL(assetTable().origin).port), "127.0.0.1").unref();
  // When the other service ends, this one takes over.
  server.on("error", () => void setTimeout(listen, takeOverMs).unref());
  listen();
  return server;
}
