/*
 * Serves two kinds of signed address that share one admission, found by the id in the path. Under
 * "parts" it accepts the announced chunks of an upload, each checked against its digest before it
 * is kept. Under "files" it streams the content back, with rangeOf deciding which bytes go out.
 * The signature is checked before either branch touches any content.
 */
import { createHash } from "node:crypto";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { Cloud } from "../cloud.ts";
import { isSignedAddress } from "../files/addresses.ts";
import { hasChunk, keepChunk, streamContent } from "../files/contents.ts";
import { mediaType } from "../files/media-types.ts";
import { type Page, type PageRequest, send } from "../page.ts";

/** The store behind the signed addresses: takes the parts of uploads and gives contents, whole or in ranges. */
export function bytePages(cloud: Cloud): Page {
  return async (request, response) => {
    const [, kind, id = "", rest = ""] =
      /^\/bytes\/(parts|files)\/([0-9a-f]{32})\/(.+)$/.exec(request.url.pathname) ?? [];
    if (!kind) return false;
    const admission = cloud.state.admissions[id];
    if (!isSignedAddress(cloud, request.url) || !admission)
      return send(response, 403, "text/plain", "This address has expired.");

    if (kind === "parts") {
      // The rest of the path is the index of the chunk. Text that isn't a number becomes NaN,
      // finds no chunk and is refused like a wrong method.
      const expected = admission.chunks[Number(rest)];
      if (request.method !== "PUT" || !expected)
        return send(response, 405, "text/plain", "Send a part with PUT.");
      // With "if-none-match: *" an uploader learns that the chunk is here before its body is read,
      // and can skip it.
      if (request.headers["if-none-match"] === "*" && hasChunk(cloud, expected.digest))
        return send(response, 412, "text/plain", "This part is here already.");
      const bytes = await request.body();
      // Chunks are looked up by digest, so bytes stored without this check could end up in other
      // contents that name the same chunk.
      if (createHash("sha256").update(bytes).digest("hex") !== expected.digest)
        return send(response, 400, "text/plain", "These bytes are not the part that was announced.");
      keepChunk(cloud, bytes);
      return send(response, 200, "text/plain", "", { etag: `"${expected.digest}"` });
    }

    // The tag comes from the content id, so a download can be resumed with "if-range" as long as
    // the content is the same.
    const etag = `"${admission.contentId}"`;
    const range = rangeOf(request, etag, admission.length);
    const headers = {
      "content-type": mediaType(decodeURIComponent(rest)),
      "accept-ranges": "bytes",
      // A page that somebody uploaded must not run as one of this origin.
      "content-security-policy": "sandbox; default-src 'none'; style-src 'unsafe-inline'",
      "x-content-type-options": "nosniff",
      "cache-control": "private, max-age=3600",
      etag,
    };
    // A 416 states the full length, from which the client can work out a valid range.
    if (!range) {
      response.writeHead(416, { ...headers, "content-range": `bytes */${admission.length}` }).end();
      return true;
    }
    const { start, end, isPart } = range;
    // The end is exclusive inside but inclusive in the header: start 0 and end 100 of 1000 bytes
    // give a length of 100 and "bytes 0-99/1000".
    response.writeHead(isPart ? 206 : 200, {
      ...headers,
      "content-length": end - start,
      ...(isPart && { "content-range": `bytes ${start}-${end - 1}/${admission.length}` }),
      ...(request.url.searchParams.has("download") && { "content-disposition": "attachment" }),
    });
    if (request.method === "HEAD") response.end();
    // A reader that leaves early is no fault of ours.
    else await pipeline(Readable.from(streamContent(cloud, admission, start, end)), response).catch(() => {});
    return true;
  };
}

interface Range {
  readonly start: number;
  readonly end: number;
  readonly isPart: boolean;
}

/** The bytes that a request asks for; nothing when they lie outside the content. */
function rangeOf({ headers }: PageRequest, etag: string, length: number): Range | undefined {
  const whole = { start: 0, end: length, isPart: false };
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(headers.range ?? "") ?? [];
  // A missing, malformed or multiple range, or an "if-range" with another tag, gets the whole
  // content instead of an error.
  if ((!from && !to) || (headers["if-range"] && headers["if-range"] !== etag)) return whole;
  // Without a start, the number counts from the end: "bytes=-200" of 1000 bytes starts at 800, and
  // "bytes=-5000" starts at 0.
  const start = from ? Number(from) : Math.max(0, length - Number(to));
  // An end past the content is cut to its length, so "bytes=900-4999" of 1000 bytes gives 900 to
  // 1000.
  const end = from && to ? Math.min(Number(to) + 1, length) : length;
  // A start at or past the end gives nothing, as with "bytes=1000-" of 1000 bytes. So does every
  // range of an empty content.
  return start < end ? { start, end, isPart: true } : undefined;
}
