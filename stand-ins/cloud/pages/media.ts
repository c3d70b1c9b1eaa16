/*
 * Answers requests for pictures once their media token holds. Previews carry the token in the
 * query, while looks, turn previews and images carry it in the path. Stored files are read from
 * the service's folder; looks are painted on first request and then kept there. Each kind has its
 * own cache time, since a look or a preview changes less than the picture of a running turn.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { turnPreview } from "../agent/turn-preview.ts";
import type { Cloud } from "../cloud.ts";
import { imageType, mediaType } from "../files/media-types.ts";
import { previewFile } from "../files/previews.ts";
import { type LookForm, paintLook } from "../looks/paint-look.ts";
import { isMediaToken } from "../media-token.ts";
import { type Page, send } from "../page.ts";

/** The thumbnails and renditions of files, for those who hold a media token. */
export function previewPages(cloud: Cloud): Page {
  return ({ url }, response) => {
    // The pattern allows just a hex digest and three extensions, so nothing else from the address
    // reaches the file lookup.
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
  return async ({ url }, response) => {
    const [, token, path] = /^\/api\/media\/([^/]+)\/(.+)$/.exec(url.pathname) ?? [];
    if (!token || !path) return false;
    // The token is checked before the path is examined, so an expired address gets a 403 whether
    // or not the picture exists.
    if (!isMediaToken(cloud, token)) return send(response, 403, "text/plain", "This address has expired.");
    // Lower-casing makes "looks/FF8800.png" and "looks/ff8800.png" share one kept file. The
    // patterns below use the path as it came, because ids and keys may depend on case.
    const [, color, form] =
      /^looks\/([0-9a-f]{6})\.(webp|avatar\.webp|png|webm|mp4)$/.exec(path.toLowerCase()) ?? [];
    if (color && form)
      return send(
        response,
        200,
        form === "mp4" ? "video/webm" : mediaType(form),
        await look(cloud, color, form),
        {
          "cache-control": "private, max-age=86400",
        },
      );
    const [, sessionId, key] = /^turn-previews\/[^/]+\/([^/]+)\/([^/]+)$/.exec(path) ?? [];
    // A path of another shape, or a turn without a preview, gives a falsy value and falls through
    // to the images, where it ends as a 404.
    const preview = sessionId && key && turnPreview(cloud, sessionId, key);
    if (preview)
      return send(response, 200, imageType(preview) ?? "application/octet-stream", preview, {
        "cache-control": "no-store",
      });
    // The id can't contain a dot or a slash, so the joined path stays within the "images" folder.
    const imageId = /^images\/([\w-]+)$/.exec(path)?.[1];
    const file = imageId && join(cloud.folder, "images", imageId);
    if (!file || !existsSync(file)) return send(response, 404, "text/plain", "Nothing is here.");
    const image = readFileSync(file);
    // These files have no extension to go by, so the type is read from the bytes.
    return send(response, 200, imageType(image) ?? "application/octet-stream", image, {
      "cache-control": "private, max-age=3600",
    });
  };
}

/** A painted look is kept, as people see the same one again and again. */
async function look(cloud: Cloud, color: string, form: string): Promise<Buffer> {
  const file = join(cloud.folder, "looks", `${color}.${form}`);
  // A kept look is never painted again, so a change to the painting shows only after the file is
  // removed.
  if (existsSync(file)) return readFileSync(file);
  const painted = await paintLook(color, form as LookForm);
  // The service has ended meanwhile, and perhaps its folder is gone.
  if (cloud.closing.aborted) return painted;
  mkdirSync(join(cloud.folder, "looks"), { recursive: true });
  writeFileSync(file, painted);
  return painted;
}
