import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { assetFiles } from "~/scripts/assets.ts";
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
