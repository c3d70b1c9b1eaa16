/*
 * Answers GET and HEAD with files of the built site, read from disk at each request, so a new
 * build shows without a restart.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { mediaType } from "../files/media-types.ts";
import { type Page, send } from "../page.ts";

const folder = join(import.meta.dirname, "../../../dist/site");

/** The public website as the build wrote it, with its own answer for addresses that lead nowhere. */
export const websitePages: Page = ({ method, url, headers }, response) => {
  if (method !== "GET" && method !== "HEAD") return false;
  // Only the last part may hold a dot, and just one, so a path with `..` never reaches the disk.
  const name = /^(?:\/[\w-]+)*(?:\/|\/[\w-]+\.\w+)?$/.test(url.pathname) ? fileOf(url.pathname) : undefined;
  if (name) return send(response, 200, typeOf(name), readFileSync(join(folder, name)));
  const unknown = join(folder, "404.html");
  if (!headers.accept?.includes("text/html") || !existsSync(unknown)) return false;
  return send(response, 404, "text/html", readFileSync(unknown));
};

function fileOf(path: string): string | undefined {
  const page = path === "/" ? "/index" : path.replace(/\/$/, "");
  // `/about/` is tried as `/about.html`; a name without an ending is skipped, as it may be a
  // folder, which can't be read as a file.
  return [page, `${page}.html`].find((name) => /\.\w+$/.test(name) && existsSync(join(folder, name)));
}

const textTypes: Readonly<Record<string, string>> = {
  html: "text/html",
  md: "text/markdown",
  css: "text/css",
  js: "text/javascript",
};

function typeOf(name: string): string {
  return textTypes[name.split(".").at(-1)!] ?? mediaType(name);
}
