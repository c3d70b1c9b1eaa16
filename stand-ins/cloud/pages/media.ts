import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Cloud } from "../cloud.ts";
import { isMediaToken } from "../media-token.ts";
import { type Page, send } from "../page.ts";
import { imageType } from "../services/users.ts";

/** The pictures that the service keeps for people, under an address that carries the session's media token. */
export function mediaPages(cloud: Cloud): Page {
  return ({ url }, response) => {
    const [, token, path] = /^\/api\/media\/([^/]+)\/(.+)$/.exec(url.pathname) ?? [];
    if (!token || !path) return false;
    if (!isMediaToken(cloud, token)) return send(response, 403, "text/plain", "This address has expired.");
    const imageId = /^images\/([\w-]+)$/.exec(path)?.[1];
    const file = imageId && join(cloud.folder, "images", imageId);
    if (!file || !existsSync(file)) return send(response, 404, "text/plain", "Nothing is here.");
    const image = readFileSync(file);
    return send(response, 200, imageType(image) ?? "application/octet-stream", image, {
      "cache-control": "private, max-age=3600",
    });
  };
}
