/*
 * Accepts posted envelopes and writes each to a file of its own, without parsing it.
 */
import { randomUUID } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { gunzipSync } from "node:zlib";
import type { Cloud } from "../cloud.ts";
import { type Page, send } from "../page.ts";

/** Takes crash reports and keeps each envelope as it came, in the folder "crash-reports". */
export function crashReportPages(cloud: Cloud): Page {
  return async ({ method, url, headers, body }, response) => {
    const project = /^\/api\/(\d+)\/envelope\/$/.exec(url.pathname)?.[1];
    if (!project || method !== "POST") return false;
    const bytes = await body();
    const folder = join(cloud.folder, "crash-reports");
    mkdirSync(folder, { recursive: true });
    // Gzipped envelopes are unpacked first, so the files can be read directly. The random part of
    // the name keeps reports of the same project from overwriting each other.
    writeFileSync(
      join(folder, `${project}-${randomUUID()}`),
      headers["content-encoding"] === "gzip" ? gunzipSync(bytes) : bytes,
    );
    return send(response, 200, "application/json", "{}");
  };
}
