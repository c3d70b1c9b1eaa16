import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Cloud } from "../cloud.ts";
import { mediaType } from "../files/media-types.ts";
import { previewFile } from "../files/previews.ts";
import { isMediaToken } from "../media-token.ts";
import { type Page, send } from "../page.ts";
import { imageType } from "../services/users.ts";

/** The thumbnails and renditions of files, for those who hold a media token. */
export function previewPages(cloud: Cloud): Page {
  return ({ url }, response) => {
    const [, contentId, extension] =
      /^\/api\/previews\/([0-9a-f]{64})\.(webp|pdf|json)$/.exec(url.pathname) ?? [];
    if (!contentId || !extension) return false;
    if (!isMediaToken(cloud, url.searchParams.get("token") ?? ""))
      return send(response, 403, "text/plain", "This address has expired.");
    const file = previewFile(cloud, contentId, extension);
    if (!existsSync(file)) return send(response, 404, "text/plain", "Nothing is here.");
    return send(response, 200, mediaType(file), readFileSync(file), {
      "cache-control": "private, max-age=86400",
    });
  };
}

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
