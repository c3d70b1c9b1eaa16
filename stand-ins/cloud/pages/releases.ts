import { createHash } from "node:crypto";
import { appendFileSync, existsSync, readFileSync } from "node:fs";
import { basename, join } from "node:path";
import type { Cloud } from "../cloud.ts";
import { type Page, send } from "../page.ts";

/** The file "feed.json" in the folder "releases": the feed as its makers write it. */
export interface ReleaseList {
  readonly paused?: boolean;
  readonly minimumBuild?: string;
  readonly releases: readonly {
    readonly version: string;
    readonly build: string;
    readonly minOS: string;
    /** Percentage of installations that are offered the release. */
    readonly rollout: number;
    readonly pulled?: boolean;
    /** Name of the archive beside the list. */
    readonly archive: string;
  }[];
  /** Downloads from the start break off after so many bytes. */
  readonly cutAfter?: number;
}

/**
 * The release feed at /releases/manifest.json and its archives beside it. Apps read it under the name
 * "localhost": on the API's own origin a feed is for signed-in people only. The file "downloads" tells where
 * each download began.
 */
export function releasePages(cloud: Cloud): Page {
  return ({ url, headers }, response) => {
    if (!url.pathname.startsWith("/releases/")) return false;
    const folder = join(cloud.folder, "releases");
    const name = basename(url.pathname);
    const list = readList(join(folder, "feed.json"));
    if (name === "manifest.json") {
      const address = `http://${headers.host}/releases`;
      const feed = {
        ...list,
        schema: 1,
        releases: list.releases.map((one) => published(one, folder, address)),
      };
      return send(response, 200, "application/json", JSON.stringify(feed), { "cache-control": "no-store" });
    }
    if (!list.releases.some(({ archive }) => archive === name))
      return send(response, 404, "text/plain", "Nothing is here.");

    const archive = readFileSync(join(folder, name));
    const start = Number(/^bytes=(\d+)-$/.exec(headers.range ?? "")?.[1] ?? 0);
    appendFileSync(join(folder, "downloads"), `${name} ${start}\n`);
    if (start >= archive.length)
      return send(response, 416, "text/plain", "", { "content-range": `bytes */${archive.length}` });
    response.writeHead(start > 0 ? 206 : 200, {
      "content-type": "application/zip",
      "content-length": archive.length - start,
      "accept-ranges": "bytes",
      ...(start > 0 && { "content-range": `bytes ${start}-${archive.length - 1}/${archive.length}` }),
    });
    if (start > 0 || !list.cutAfter) response.end(archive.subarray(start));
    // What was written still has to reach the app before the connection ends.
    else response.write(archive.subarray(0, list.cutAfter), () => setTimeout(() => response.destroy(), 500));
    return true;
  };
}

function published(
  { archive, ...release }: ReleaseList["releases"][number],
  folder: string,
  address: string,
) {
  const bytes = readFileSync(join(folder, archive));
  const sha256 = createHash("sha256").update(bytes).digest("hex");
  return { ...release, zip: { url: `${address}/${archive}`, sha256, size: bytes.length } };
}

function readList(file: string): ReleaseList {
  return existsSync(file) ? (JSON.parse(readFileSync(file, "utf8")) as ReleaseList) : { releases: [] };
}
