import { createHash } from "node:crypto";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";
import { themeScript } from "../pages/base/theme.ts";

/**
 * Makes index.html the shell page: adds the scripts that run before the app, and writes down their hashes, which the
 * pages' content policy admits.
 */
export function shellPage(): Plugin {
  return {
    name: "shell-page",
    transformIndexHtml: () => [{ tag: "script", children: themeScript, injectTo: "head-prepend" }],
    generateBundle: {
      order: "post",
      handler(_options, bundle) {
        const page = bundle["index.html"];
        if (page) page.fileName = "_shell.html";
      },
    },
    writeBundle(options, bundle) {
      const page = Object.values(bundle).find((file) => file.fileName === "_shell.html");
      if (page?.type !== "asset" || !options.dir) return;
      const hashes = inlineScriptHashes(String(page.source));
      writeFileSync(join(options.dir, "../shell-scripts.json"), JSON.stringify(hashes));
    },
  };
}

function inlineScriptHashes(page: string): readonly string[] {
  return [...page.matchAll(/<script(?![^>]*\ssrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(
    ([, script]) => `sha256-${createHash("sha256").update(script!).digest("base64")}`,
  );
}
