import { createReadStream } from "node:fs";
import type { Plugin } from "vite";
import { assetFiles } from "./assets.ts";

/** Pages without a service behind them, as in the wall of states, find the asset host's files on their own server. */
export function serveAssets(): Plugin {
  const files = assetFiles();
  return {
    name: "serve-assets",
    configureServer({ middlewares }) {
      middlewares.use(({ url = "" }, response, next) => {
        const [, name = ""] = /^\/[0-9a-f]{64}\/([\w.-]+)$/.exec(url) ?? [];
        // Browsers ask for an icon before the app has named its own.
        const file = files.get(url === "/favicon.ico" ? "icon.ico" : name);
        if (file) {
          // Browsers find out the other types by themselves.
          if (name.endsWith(".svg")) response.setHeader("content-type", "image/svg+xml");
          createReadStream(file).pipe(response);
        } else next();
      });
    },
  };
}
