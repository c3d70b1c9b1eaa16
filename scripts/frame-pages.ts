import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { Plugin } from "vite";
import { drawingHeaders, frameHeaders } from "../packages/agreed/frame-policy.ts";
import { buildFrameHostPage } from "../pages/agent-pages/frame/host-page.ts";
import { bundleScript } from "./script-text.ts";

interface FramePage {
  readonly build: (script: string) => string;
  /** The file of its script, below `pages`. */
  readonly script: string;
  readonly headers: Readonly<Record<string, string>>;
}

const hostPage = (theme: "dark" | "light"): FramePage => ({
  build: (script) => buildFrameHostPage(theme, script),
  script: "agent-pages/frame/host-script.ts",
  headers: frameHeaders,
});

const drawingPage: FramePage = {
  // Drawings without a size of their own are as wide as its body.
  build: (script) => `<!doctype html>
<meta charset="utf-8">
<style>html { overflow: hidden; } body { position: relative; width: 300px; margin: 0; }</style>
<body>
<script>${script}</script>
`,
  script: "base/drawings/drawing-page.ts",
  headers: drawingHeaders,
};

const pages: ReadonlyMap<string, FramePage> = new Map([
  ["dark.html", hostPage("dark")],
  ["light.html", hostPage("light")],
  ["drawing/page.html", drawingPage],
]);

/**
 * Makes the documents for what others made: those that host pages of the agent's, one for each colour scheme, and the
 * one that draws. They are written beside the built pages, and served under "/frame/" where pages are served from their
 * source.
 */
export function framePages(): Plugin {
  return {
    name: "frame-pages",
    configureServer({ middlewares }) {
      middlewares.use("/frame/", (request, response, next) => {
        const page = pages.get(request.url?.replace(/^\/|\?.*$/g, "") ?? "");
        if (!page) {
          next();
          return;
        }
        void write(page).then((text) => {
          response.setHeader("content-type", "text/html; charset=utf-8");
          for (const [name, value] of Object.entries(page.headers)) response.setHeader(name, value);
          response.end(text);
        }, next);
      });
    },
    applyToEnvironment: ({ name }) => name === "client",
    async writeBundle({ dir = "" }) {
      for (const [path, page] of pages) {
        const file = join(dir, "../frame", path);
        mkdirSync(dirname(file), { recursive: true });
        writeFileSync(file, await write(page));
      }
    },
  };
}

async function write({ build, script }: FramePage): Promise<string> {
  return build((await bundleScript(join(import.meta.dirname, "../pages", script))).code);
}
